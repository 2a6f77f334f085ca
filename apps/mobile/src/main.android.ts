// First, because it completes the runtime that every other module counts on.
import '@brivel/device';
import { withCardReader, withShownSession } from '@brivel/device/android-roots';
import { registerRootComponent } from 'expo';
import { AppRegistry } from 'react-native';
import { App } from './app/app';
import { CUSTOMER_DISPLAY_ROOT, CustomerDisplayPresentationRoot } from './app/customer-display';
import { prepareProcess } from './app/root';

prepareProcess();
registerRootComponent(withCardReader(App));
AppRegistry.registerComponent(CUSTOMER_DISPLAY_ROOT, () => withShownSession(CustomerDisplayPresentationRoot));
