import { useTexts } from '@brivel/core';
import { TextField, type TextFieldProps } from '@brivel/ui';
import { authTexts } from '../auth-texts';
import { getUsernameType } from './identity';

export interface AccountFieldProps extends Omit<TextFieldProps, 'label'> {
  readonly value: string;
}

/** Takes an e-mail address or a US mobile number. */
export function AccountField(props: AccountFieldProps) {
  const t = useTexts(authTexts);
  const isMobile = getUsernameType(props.value) === 'mobile';
  return (
    <TextField
      label={t.account}
      placeholder={isMobile ? t.mobilePlaceholder : t.emailPlaceholder}
      keyboardType={isMobile ? 'phone-pad' : 'email-address'}
      autoComplete="username"
      autoCapitalize="none"
      autoCorrect={false}
      {...props}
    />
  );
}
