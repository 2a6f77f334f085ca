export { type OfflineCardPolicyRecord, prepareOfflineCardPolicy } from './card-policy';
export { prepareOfflineCatalog } from './catalog-preparation';
export { offlineBootstrap, type OfflineReadiness } from './offline-bootstrap';
