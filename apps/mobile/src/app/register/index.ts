export { PosScreen } from './pos-screen';
export { CouponProductPicker, type CouponProductPickerProps } from './discounts/coupon-product-picker';
export type { DiscountSheetProps } from './discounts/discount-sheet.types';
export { PosDiscountAuthorizationModal } from './discounts/pos-discount-authorization-modal';
export { ProductDiscountModal, type ProductDiscountModalProps } from './discounts/product-discount-modal';
