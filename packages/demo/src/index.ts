// The on-device demo business and its network boundary.
export * from './banner';
export * from './model';
export * from './network';
export * from './session';
export * from './commerce';
export { installLocalDemo, LOCAL_DEMO_BACKENDS, localDemoFetch } from './install';
export * from './dashboard';
export * from './reports';
export * from './settings';
export * from './workspace';
export * from './workforce';
export { answerByRoutes, route, type Route, routeRequest, type RouteRequest } from './routes';
