import { TextField, type TextFieldProps } from '@brivel/ui';

/** Why a deleted order is kept out of the reports. */
export const ExclusionNoteField = (props: Pick<TextFieldProps, 'value' | 'onChangeText'>) => (
  <TextField
    {...props}
    multiline
    maxLength={255}
    label="Note (optional)"
    placeholder="Example: duplicate test order or training entry"
  />
);
