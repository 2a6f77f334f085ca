import { createNavigationContainerRef, type ParamListBase } from '@react-navigation/native';

/** The root navigator attaches it; code outside any screen, such as a menu board's pairing link, navigates with it. */
export const menuBoardNavigationRef = createNavigationContainerRef<ParamListBase>();
