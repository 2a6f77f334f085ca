export { type AdminPinGate, type AdminPinOptions, type AdminPinPrompt, createAdminPinGate } from './admin-pin-gate';
