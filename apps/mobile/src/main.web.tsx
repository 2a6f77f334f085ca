import icon from '@brivel/branding/images/icon.svg?url';
import { createRoot } from 'react-dom/client';
import { App } from './app/app';
import { prepareProcess } from './app/root';

document.querySelector('link[rel="icon"]')?.setAttribute('href', icon);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root".');
prepareProcess();
createRoot(root).render(<App />);
