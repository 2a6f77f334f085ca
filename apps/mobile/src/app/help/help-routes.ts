import type { HelpRoutes, ScreenTable } from '../common';
import { GuidedHelpScreen } from './guide/guided-help-screen';
import { HelpCenterScreen } from './help-center-screen';

export const HELP_SCREENS: ScreenTable<HelpRoutes> = { HelpCenter: HelpCenterScreen, GuidedHelp: GuidedHelpScreen };
