import { TextField, type TextFieldProps } from '@brivel/ui';
import { getUsernameType } from './identity';

export interface AccountFieldProps extends Omit<TextFieldProps, 'label'> {
  readonly value: string;
}

/** Takes an e-mail address or a US mobile number. */
export function AccountField(props: AccountFieldProps) {
  const isMobile = getUsernameType(props.value) === 'mobile';
  return (
    <TextField
      label="Account"
      placeholder={isMobile ? '10-digit mobile number' : 'Enter email'}
      keyboardType={isMobile ? 'phone-pad' : 'email-address'}
      autoComplete="username"
      autoCapitalize="none"
      autoCorrect={false}
      {...props}
    />
  );
}
