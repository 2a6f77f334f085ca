import { TextField, type TextFieldProps } from '@brivel/ui';

export function ScanField(props: TextFieldProps) {
  return (
    <TextField hideLabel icon="barcode" autoCapitalize="none" autoCorrect={false} returnKeyType="done" {...props} />
  );
}
