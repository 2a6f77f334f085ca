import { expect, test } from 'vitest';
import { chooseSingleStoreId, decideBootGate, type BootGateInput, type BootGateStep } from './boot-gate';
import { canAdvanceOnboardingStep, canAdvanceSetupStep, type OnboardingForm } from './wizard-steps';

const ready: BootGateInput = {
  loading: false,
  ownerSetupRequired: false,
  access: null,
  profileOnboardingComplete: false,
  setupWizardComplete: false,
  policyAccepted: true,
  stores: [{ id: 1 }, { id: 2 }],
  selectedStoreId: 1,
  workspaceReady: true,
};
const unfinished = { access: { onboardingComplete: false }, policyAccepted: false };

test.each<[Partial<BootGateInput>, BootGateStep]>([
  [{}, 'main'],
  [{ loading: true, ownerSetupRequired: true }, 'loading'],
  [{ ...unfinished, ownerSetupRequired: null }, 'ownerSetup'],
  [unfinished, 'onboarding'],
  [{ ...unfinished, profileOnboardingComplete: true }, 'setupWizard'],
  [{ ...unfinished, profileOnboardingComplete: true, setupWizardComplete: true, selectedStoreId: null }, 'policy'],
  [{ selectedStoreId: 3, workspaceReady: false }, 'storeSelection'],
  [{ stores: [], selectedStoreId: null }, 'storeSelection'],
  [{ stores: [{ id: 7 }, { id: 8, active: false }, { id: null }], selectedStoreId: 8 }, 'storeSelection'],
  [{ stores: [{ id: 8, active: false }], selectedStoreId: 9 }, 'main'],
  [{ workspaceReady: false }, 'workspaceSetup'],
])('%j leads to %s', (change, step) => expect(decideBootGate({ ...ready, ...change })).toBe(step));

test('a store is chosen for the user only when it is the one active store', () => {
  expect(chooseSingleStoreId([{ id: 7, active: false }, { id: 8 }])).toBe(8);
  expect(chooseSingleStoreId([{ id: 7, active: true }, { id: 8 }])).toBeNull();
  expect(chooseSingleStoreId([])).toBeNull();
});

const form: OnboardingForm = {
  businessType: 'restaurant',
  restaurantType: 'OTHER',
  restaurantTypeOther: 'Deli',
  adminFirstName: 'Jo',
  adminLastName: 'K',
  adminPin: '123456',
  adminPinConfirm: '123456',
  businessName: 'Jo’s',
  contactEmail: ' jo@deli.test ',
  contactPhone: '',
  address: '1 Main',
  city: 'Taos',
  state: 'NM',
  zip: '',
};

test.each<[number, Partial<OnboardingForm>, boolean]>([
  [0, { restaurantTypeOther: ' x ' }, false],
  [0, { restaurantType: '' }, false],
  [0, { businessType: 'retail', restaurantType: '' }, true],
  [1, { adminPin: '12345a', adminPinConfirm: '12345a' }, false],
  [1, { adminPin: '1234567', adminPinConfirm: '1234567' }, false],
  [1, { adminPin: ' 123456' }, false],
  [2, { contactEmail: 'jo@deli.' }, false],
  [2, { contactEmail: 'jo@@deli.test' }, false],
  [3, { state: '' }, false],
  [3, { state: '', businessType: 'cannabis' }, true],
])('onboarding step %i with %j advances: %s', (step, change, advances) => {
  expect(canAdvanceOnboardingStep(step, form)).toBe(true);
  expect(canAdvanceOnboardingStep(step, { ...form, ...change })).toBe(advances);
});

test('setup waits for the terms and, in a dispensary, for the regulator', () => {
  const setup = { termsAccepted: false };
  expect([canAdvanceSetupStep(1, setup), canAdvanceSetupStep(4, setup)]).toEqual([false, true]);
  expect(canAdvanceSetupStep(4, setup, { cannabis: true })).toBe(false);
  expect(canAdvanceSetupStep(4, setup, { cannabis: true, rldConnected: true })).toBe(true);
});
