export { openRegister, prepareStore, startRegister, unlockRegister } from './open-register';
export { CATEGORIES, menuProduct, PRODUCTS, productPage } from './small-store';
