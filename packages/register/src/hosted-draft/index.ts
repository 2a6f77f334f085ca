export { hostedCartToNative } from './hosted-cart';
export { importHostedDraft } from './import-hosted-draft';
