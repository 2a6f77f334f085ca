export { validateGuestCrmForm, type GuestFormToValidate, type GuestFormValidation } from './form-validation';
export { calculateAge, dateInputToUtcMs, parseBiotrackDate, utcMsToDateInput } from './guest-dates';
export {
  emptyGuestCrmForm,
  formFromGuest,
  getGuestOtherInfo,
  type GuestCrmForm,
  type GuestCustomerType,
} from './guest-form';
export { buildGuestCrmPayload, type GuestCrmPayload, type GuestFormToSave } from './guest-payload';
export { isSamePerson } from './same-person';
export { normalizeUsPhone } from './us-phone';
