/*
 * Offers a single choice as a wrapping row of pills; the parent owns the value, so a press only
 * reports the option and the highlight moves once the new value comes back.
 */
import { PillButton, Row, Stack, Text } from '@brivel/ui';

interface OptionGroupProps<Value> {
  readonly title?: string;
  /** A stored value that isn't offered highlights nothing. */
  readonly value: string;
  /**
   * `Value` is inferred from literal options, which gives `onChange` their exact union.
   */
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly onChange: (value: Value) => void;
}

export function OptionGroup<Value extends string>({ title, value, options, onChange }: OptionGroupProps<Value>) {
  return (
    <Stack gap="sm" role="group" aria-label={title}>
      {title ? <Text variant="label">{title}</Text> : null}
      <Row wrap>
        {options.map((option) => (
          <PillButton
            key={option.value}
            label={option.label}
            active={option.value === value}
            onPress={() => onChange(option.value)}
          />
        ))}
      </Row>
    </Stack>
  );
}
