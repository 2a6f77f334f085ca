export {
  DEMO_DURATION_MS,
  demoCartTotal,
  initialDemoState,
  reduceDemoState,
  type DemoAction,
  type DemoState,
} from './demo-state';
export { createDemoManifest, type DemoManifest, type DemoManifestItem } from './manifest';
export { cannabisProducts, restaurantProducts, type DemoModelCannabisProduct, type DemoModelProduct } from './products';
