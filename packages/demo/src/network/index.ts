export { installLocalDemoNetworkBoundary, quiesceLocalDemoNetwork } from './boundary';
export { createDemoRouter, type DemoBackend, type DemoRouterOptions, type DemoRouterSession } from './router';
