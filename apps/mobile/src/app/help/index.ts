export { ContextualHelpEntry } from './contextual-help-entry';
export { HELP_SCREENS } from './help-routes';
