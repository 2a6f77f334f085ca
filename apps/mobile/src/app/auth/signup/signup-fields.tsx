import { useTexts } from '@brivel/core';
import { TextField, type TextFieldProps } from '@brivel/ui';
import { signupTexts } from './signup-texts';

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
  const t = useTexts(signupTexts);
  return (
    <TextField
      label={t.code}
      placeholder={t.codePlaceholder}
      keyboardType="number-pad"
      autoComplete="one-time-code"
      autoFocus
      {...props}
    />
  );
}

export function NewPasswordField(props: TextFieldProps) {
  const t = useTexts(signupTexts);
  return (
    <TextField password placeholder={t.passwordPlaceholder} autoComplete="new-password" returnKeyType="go" {...props} />
  );
}
