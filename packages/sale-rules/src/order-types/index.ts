export {
  getDefaultOrderTypeName,
  getDeliveryLabel,
  getPhonePickupLabel,
  isCannabisBusiness,
  isDeliveryOrderTypeLabel,
  isRestaurantBusiness,
  isRetailBusiness,
  requiresCannabisDeliveryManifest,
  restrictsToSingleRetailNamedOrderType,
} from './business-types';
export {
  filterOrderTypesForRetailPos,
  isDineInOrderType,
  isDriveThruOrderType,
  isKioskNoCustomerDetailsOrderType,
  isPhonePickupOrderType,
  isPosPhoneOrderType,
  isPreorderOrderType,
  isThirdPartyPickupOrderType,
  isToGoOrderType,
  modifyOrderTypesForPos,
  orderTypeKind,
  orderTypeReference,
  requiresCustomerNameForOrderType,
  requiresCustomerPhoneForOrderType,
  type OrderTypeReference,
} from './order-type-kinds';
export {
  PHONE_ORDER_PENDING_VERIFICATION,
  PHONE_ORDER_PHONE_REASON,
  phoneOrderCustomerContact,
  validatePhoneOrderMobile,
  type PhoneOrderContact,
  type PhoneOrderMobile,
} from './phone-orders';
export {
  hasDineInOnlyProduct,
  hasProductBlockedForOrderType,
  productAllowsOrderType,
  type OrderTypeRestriction,
} from './product-restrictions';
