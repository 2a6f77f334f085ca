import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { AuthRoutes } from '../../common';

type Navigation = Pick<NativeStackNavigationProp<AuthRoutes>, 'canGoBack' | 'goBack' | 'popTo'>;

export function leaveScreen(navigation: Navigation): void {
  if (navigation.canGoBack()) navigation.goBack();
  else navigation.popTo('Login');
}
