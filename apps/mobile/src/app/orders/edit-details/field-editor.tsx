/*
 * Draws one checkout field as a text box or as a row of chips, depending on its field type. It
 * holds no state: the caller passes the current text, and onChange hands back the whole next text.
 * A checkbox field's choices travel as one comma-separated string, so both forms share the same
 * kind of value.
 */
import { textOf, toggled } from '@brivel/core/values';
import { deliveryFieldHint } from '@brivel/payments';
import { checkoutFieldName, checkoutFieldOptions, pickupFieldHint, type CheckoutFieldSource } from '@brivel/sale-rules';
import { Chip, Row, Stack, Text, TextField } from '@brivel/ui';
import type { ReactNode } from 'react';

interface ChipGroupProps {
  readonly label: string;
  readonly role?: 'radiogroup' | 'group';
  readonly children: ReactNode;
}

export function ChipGroup({ label, role = 'radiogroup', children }: ChipGroupProps) {
  return (
    <Stack gap="sm">
      <Text variant="label">{label}</Text>
      <Row wrap role={role} aria-label={label}>
        {children}
      </Row>
    </Stack>
  );
}

interface FieldEditorProps {
  readonly field: CheckoutFieldSource;
  readonly text: string;
  readonly locked: boolean;
  readonly loading: boolean;
  readonly onChange: (text: string) => void;
  readonly onSubmit: () => void;
}

/**
 * Compared with exact case; any other type, known or not, gets the text box.
 */
const CHOICE_TYPES = ['Checkbox', 'Dropdown', 'Radio'];

export function FieldEditor({ field, text, locked, loading, onChange, onSubmit }: FieldEditorProps) {
  const name = checkoutFieldName(field);
  const label = field.required ? `${name} *` : name;
  const type = textOf(field.fieldType);

  if (!CHOICE_TYPES.includes(type)) {
    // In a multiline box Enter has to start a new line, so onSubmit is withheld there.
    const multiline = type.toLowerCase() === 'textarea';
    return (
      <TextField
        label={label}
        placeholder={name}
        hint={deliveryFieldHint(name) ?? pickupFieldHint(field)}
        value={text}
        editable={!locked}
        multiline={multiline}
        inputMode={field.numOnly ? 'numeric' : 'text'}
        onChangeText={onChange}
        onSubmit={multiline ? undefined : onSubmit}
      />
    );
  }

  const isMany = type === 'Checkbox';
  // Trims the options and drops blank ones, so "Rare, ,Hot" gives Rare and Hot, and an empty text
  // gives no choice instead of one empty choice.
  const chosen = isMany ? text.split(',').flatMap((option) => option.trim() || []) : [text];
  const textWithToggled = (option: string) => toggled(chosen, option).join(',');
  return (
    <ChipGroup label={label} role={isMany ? 'group' : 'radiogroup'}>
      {checkoutFieldOptions(field).map((option) => (
        <Chip
          key={option}
          label={option}
          role={isMany ? 'checkbox' : 'radio'}
          selected={chosen.includes(option)}
          disabled={locked || loading}
          onPress={() => onChange(isMany ? textWithToggled(option) : option)}
        />
      ))}
    </ChipGroup>
  );
}
