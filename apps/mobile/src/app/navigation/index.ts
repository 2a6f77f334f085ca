export { NativeRootNavigator } from './root-navigator';
