export {
  type AccountState,
  type BusinessKind,
  CASHIER_PIN,
  OWNER_PIN,
  TEST_ACCOUNTS,
  TEST_CODE,
  TEST_PASSWORD,
  type TestAccount,
  testAccount,
} from './accounts';
export type { Business } from './business';
export type { Disturbance } from './disturbances';
export { TEST_RLD_TOKEN } from './regulator-link';
export { regulatedUnits } from './routes/state-ticket-routes';
export { type RecordedRequest, startTestService, type TestService, type TestServiceOptions } from './test-service';
export { chosenForms, type Words, wordsFrom } from './words';
