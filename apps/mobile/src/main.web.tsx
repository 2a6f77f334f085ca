/*
 * Starts the app in a browser: it sets the page's icon, prepares the process, registers the
 * customer display and renders into the element "root", without which it throws before any of the
 * last three.
 */
import icon from '@brivel/branding/images/icon.svg?url';
import { createRoot } from 'react-dom/client';
import { AppRegistry } from 'react-native';
import { App } from './app/app';
import { CUSTOMER_DISPLAY_ROOT, CustomerDisplayPresentationRoot } from './app/customer-display';
import { prepareProcess } from './app/root';

document.querySelector('link[rel="icon"]')?.setAttribute('href', icon);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root".');
prepareProcess();
AppRegistry.registerComponent(CUSTOMER_DISPLAY_ROOT, () => CustomerDisplayPresentationRoot);
createRoot(root).render(<App />);
