// The room's views, apart from its index so that a sale can use guests without loading a screen.
export { GoogleAddressSearch, type GoogleAddressSearchProps } from './address/google-address-search';
