export { createGuestsDomain, type GuestPageQuery, type GuestsDomain } from './guests';
export { formatPersonName, normalizePersonNameFields } from './person-name';
