import { useNavigation, type NavigationProp } from '@react-navigation/native';
import { ABOVE_TAB_BAR, type HelpRoutes } from '../common';

/** Help stands in the settings stack, above the tab bar, or in the root stack, over everything. */
export function useHelpNavigation() {
  const navigation = useNavigation<NavigationProp<HelpRoutes>>();
  return { navigation, edges: navigation.getParent() ? ABOVE_TAB_BAR : undefined };
}
