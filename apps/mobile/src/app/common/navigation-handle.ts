import { createNavigationContainerRef } from '@react-navigation/native';
import type { HelpRoutes, RootRoutes } from './routes';

/** The root navigator attaches it; code outside any screen, such as a menu board's pairing link, navigates with it. */
export const menuBoardNavigationRef = createNavigationContainerRef<RootRoutes & HelpRoutes>();
