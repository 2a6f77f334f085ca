export { catalogProductToRecord, mergeProducts } from './listed-products';
