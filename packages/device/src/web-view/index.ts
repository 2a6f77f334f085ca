export { WebView } from './web-view';
export type * from './web-view.types';
