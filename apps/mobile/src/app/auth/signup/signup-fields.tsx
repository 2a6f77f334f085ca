import { TextField, type TextFieldProps } from '@brivel/ui';

export function EmailField(props: TextFieldProps) {
  return (
    <TextField
      keyboardType="email-address"
      autoComplete="email"
      autoCapitalize="none"
      autoCorrect={false}
      autoFocus
      returnKeyType="go"
      {...props}
    />
  );
}

export function EmailCodeField(props: Omit<TextFieldProps, 'label'>) {
  return (
    <TextField
      label="Email code"
      placeholder="Code from email"
      keyboardType="number-pad"
      autoComplete="one-time-code"
      autoFocus
      {...props}
    />
  );
}

export function NewPasswordField(props: TextFieldProps) {
  return (
    <TextField password placeholder="At least 8 characters" autoComplete="new-password" returnKeyType="go" {...props} />
  );
}
