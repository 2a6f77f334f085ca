// First, because it completes the runtime that every other module counts on.
import '@brivel/device';
import { registerRootComponent } from 'expo';
import { App } from './app/app';
import { prepareProcess } from './app/root';

prepareProcess();
registerRootComponent(App);
