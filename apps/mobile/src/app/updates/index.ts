export { AndroidUpdateNotice } from './android-update-notice';
export { UpdateOffer } from './update-offer';
