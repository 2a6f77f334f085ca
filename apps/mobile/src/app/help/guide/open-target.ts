import { menuBoardNavigationRef as root } from '@brivel/ui';
import { CommonActions, type NavigationAction } from '@react-navigation/native';

const TABS = ['CannabisOperations', 'POS'];
const TAB_OF_SCREEN: Readonly<Record<string, string>> = {
  CatalogHome: 'Menu',
  TransactionsList: 'Transactions',
  IdScanner: 'Guests',
};

/** The tabs don't exist yet while the person is still setting up. Nothing happens before navigation is ready. */
export function openTarget(
  screen: string,
  own: { dispatch: (action: NavigationAction) => void },
  onStillInSetup: () => void,
): void {
  if (!root.isReady()) return;
  if (!root.getRootState()?.routeNames.includes('Main')) return onStillInSetup();

  // Without `pop` the root would lay a second register over the first.
  const inMain = (params: object) => CommonActions.navigate('Main', params, { pop: true });
  const tab = TAB_OF_SCREEN[screen];
  if (TABS.includes(screen)) root.dispatch(inMain({ screen }));
  // A stack that isn't open yet keeps its first screen underneath, so that Back leads somewhere.
  else if (tab) root.dispatch(inMain({ screen: tab, params: { screen, pop: true, initial: screen !== 'IdScanner' } }));
  else own.dispatch(inMain({ screen: 'Settings', params: { screen, initial: false } }));
}
