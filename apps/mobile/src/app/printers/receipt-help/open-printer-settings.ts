import { menuBoardNavigationRef } from '../../common';

export function openPrinterSettings(): void {
  if (!menuBoardNavigationRef.isReady()) return;
  menuBoardNavigationRef.navigate('Main', {
    screen: 'Settings',
    params: { screen: 'Printers', params: { section: 'receipt' }, initial: false },
  });
}
