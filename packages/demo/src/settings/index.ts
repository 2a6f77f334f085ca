export { handleLocalDemoSettings } from './backend';
export type { LocalDemoSettings } from './settings-record';
export { settingsOf } from './settings-record';
