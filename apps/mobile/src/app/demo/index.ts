export { DemoModeBanner } from './demo-mode-banner';
