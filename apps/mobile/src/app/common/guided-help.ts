import { menuBoardNavigationRef as navigation } from './navigation-handle';

/** Does nothing where the app has no guides to show, as before a sign-in. */
export function openMobileGuidedHelp(guideId: string, resourceIds?: Readonly<Record<string, number | string>>): void {
  if (!navigation.isReady() || !navigation.getRootState()?.routeNames.includes('GuidedHelp')) return;
  navigation.navigate('GuidedHelp', { guideId, resourceIds });
}
