import { Text, TextField, type TextFieldProps } from '@brivel/ui';

export function ScanField(props: TextFieldProps) {
  return (
    <TextField hideLabel icon="barcode" autoCapitalize="none" autoCorrect={false} returnKeyType="done" {...props} />
  );
}

export function ScanResult({ label, value }: { readonly label: string; readonly value: string }) {
  return (
    <Text tone="muted">
      {`${label}: `}
      <Text variant="strong" tone="default" tabular>
        {value}
      </Text>
    </Text>
  );
}
