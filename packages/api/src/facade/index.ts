export { brivelApi, type BrivelApiOptions, createBrivelApi } from './brivel-api';
export { buildRequestHeaders, httpClient } from './http-client';
export { registerLocalDemoFetch } from './local-demo-answers';
export { MOBILE_API_RETRY_POLICY, mobilePlatformAdapter } from './platform-adapter';
