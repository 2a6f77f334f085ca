import type { GuidanceScreen } from '@brivel/guidance';
import { CommonActions, type NavigationAction, type NavigatorScreenParams } from '@react-navigation/native';
import { menuBoardNavigationRef as root, type MainRoutes } from '../../common';

/** A stack that isn't open yet keeps its first screen underneath (`initial: false`), so that Back leads somewhere. */
function placeOf(screen: GuidanceScreen): NavigatorScreenParams<MainRoutes> {
  switch (screen) {
    case 'CannabisOperations':
    case 'POS':
      return { screen };
    case 'CatalogHome':
      return { screen: 'Menu', params: { screen, pop: true } };
    case 'TransactionsList':
      return { screen: 'Transactions', params: { screen, pop: true } };
    case 'IdScanner':
      return { screen: 'Guests', params: { screen, pop: true, initial: false } };
    default:
      return { screen: 'Settings', params: { screen, initial: false } };
  }
}

/** The tabs don't exist yet while the person is still setting up. Nothing happens before navigation is ready. */
export function openTarget(
  screen: GuidanceScreen,
  own: { dispatch: (action: NavigationAction) => void },
  onStillInSetup: () => void,
): void {
  if (!root.isReady()) return;
  if (!root.getRootState()?.routeNames.includes('Main')) return onStillInSetup();

  const place = placeOf(screen);
  // Without `pop` the root would lay a second register over the first.
  (place.screen === 'Settings' ? own : root).dispatch(CommonActions.navigate('Main', place, { pop: true }));
}
