import { useNavigation, type NavigationProp, type ParamListBase } from '@react-navigation/native';
import type { MainRoutes } from './routes';

/**
 * For a screen behind the tabs. It reaches the main routes, and those of the stack that it stands in:
 * `useAppNavigation<SettingsRoutes>()`.
 */
export function useAppNavigation<OwnStack extends ParamListBase = MainRoutes>() {
  return useNavigation<NavigationProp<Omit<MainRoutes, keyof OwnStack> & OwnStack>>();
}
