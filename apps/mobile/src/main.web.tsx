import { createRoot } from 'react-dom/client';
import { App } from './app/app';
import { prepareProcess } from './app/root/prepare-process';

const icon = new URL('@brivel/branding/images/icon.svg', import.meta.url);
document.querySelector('link[rel="icon"]')?.setAttribute('href', icon.href);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root".');
prepareProcess();
createRoot(root).render(<App />);
