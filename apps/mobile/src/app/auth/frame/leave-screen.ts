import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { AuthStackParamList } from '../auth-routes';

type Navigation = Pick<NativeStackNavigationProp<AuthStackParamList>, 'canGoBack' | 'goBack' | 'popTo'>;

export function leaveScreen(navigation: Navigation): void {
  if (navigation.canGoBack()) navigation.goBack();
  else navigation.popTo('Login');
}
