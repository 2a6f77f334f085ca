import type { NativeStackScreenProps } from '@react-navigation/native-stack';

export type AuthMode = 'password' | 'otp' | 'pin';

export type LoginParams = {
  /** As it is typed: an e-mail address, or a mobile number without the country code. */
  readonly username?: string;
  readonly tenantSlug?: string;
  readonly authMode?: AuthMode;
};

export type ForgotPasswordParams = Pick<LoginParams, 'username' | 'tenantSlug'>;

export type AuthStackParamList = {
  Login: LoginParams | undefined;
  DemoAccess: undefined;
  Signup: undefined;
  NewBusinessSignup: { readonly email?: string } | undefined;
  ForgotPassword: ForgotPasswordParams | undefined;
};

export type AuthScreenProps<Route extends keyof AuthStackParamList> = NativeStackScreenProps<AuthStackParamList, Route>;
