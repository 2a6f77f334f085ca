export { startApp, type AppOptions, type RunningApp } from './app';
export type { AppPage, PageOptions } from './browser';
