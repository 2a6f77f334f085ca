import { toggled } from '@brivel/core/values';
import { deliveryFieldHint } from '@brivel/payments';
import type { CheckoutFieldView } from '@brivel/register';
import { pickupFieldHint } from '@brivel/sale-rules';
import { Chip, PillButton, Row, Stack, Text, TextField } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet } from 'react-native';

interface EntryProps {
  readonly field: CheckoutFieldView;
  readonly disabled: boolean;
  readonly onChange: (fieldName: string, value: string) => void;
}

const CHOICE_TYPES = ['Checkbox', 'Dropdown', 'Radio'];

export const CheckoutFieldEntry = memo(function CheckoutFieldEntry(props: EntryProps) {
  const { fieldName, fieldType, required, numOnly, value } = props.field;
  return (
    <Stack gap="xs">
      <Row gap="xs">
        <Text variant="label" style={styles.label}>
          {required ? `${fieldName} *` : fieldName}
        </Text>
        <PillButton active label={fieldType} />
        <PillButton label={required ? 'Required' : 'Optional'} />
      </Row>
      {CHOICE_TYPES.includes(fieldType) ? (
        <Choices {...props} />
      ) : (
        <TextField
          hideLabel
          label={fieldName}
          placeholder={fieldType}
          hint={deliveryFieldHint(fieldName) ?? pickupFieldHint(props.field)}
          inputMode={fieldName === 'Phone' ? 'tel' : numOnly ? 'numeric' : 'text'}
          multiline={fieldType.toLowerCase() === 'textarea'}
          editable={!props.disabled}
          value={value}
          onChangeText={(text) => props.onChange(fieldName, text)}
        />
      )}
    </Stack>
  );
});

function Choices({ field: { fieldName, fieldType, options, value }, disabled, onChange }: EntryProps) {
  const takesSeveral = fieldType === 'Checkbox';
  const chosen = takesSeveral
    ? value
        .split(',')
        .map((each) => each.trim())
        .filter(Boolean)
    : [value];

  function tap(option: string) {
    if (!takesSeveral) return onChange(fieldName, option);
    const next = toggled(chosen, option);
    onChange(fieldName, next.join(','));
  }

  return (
    <Row wrap role={takesSeveral ? 'group' : 'radiogroup'} aria-label={fieldName}>
      {options.map((option) => (
        <Chip
          key={option}
          role={takesSeveral ? 'checkbox' : 'radio'}
          label={chosen.includes(option) ? `✓ ${option}` : option}
          aria-label={option}
          selected={chosen.includes(option)}
          disabled={disabled}
          onPress={() => tap(option)}
        />
      ))}
    </Row>
  );
}

const styles = StyleSheet.create({ label: { flex: 1 } });
