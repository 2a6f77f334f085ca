import { Grid, OptionButton } from '@brivel/ui';

interface OptionGroupProps<Value> {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly label: string; readonly disabled?: boolean }[];
  readonly value: Value;
  readonly columns: number;
  readonly onChange: (value: Value) => void;
}

/** One of a few, where the words are too long for a row of segments on a phone. */
export function OptionGroup<Value extends string>({
  label,
  options,
  value,
  columns,
  onChange,
}: OptionGroupProps<Value>) {
  return (
    <Grid role="group" aria-label={label} columns={columns} gap="sm">
      {options.map(({ value: option, ...button }) => (
        <OptionButton key={option} {...button} selected={option === value} onPress={() => onChange(option)} />
      ))}
    </Grid>
  );
}
