export {
  failure,
  inTurn,
  type RecordedCall,
  type Script,
  scriptedFetch,
  scriptedService,
  type SentRequest,
  TEST_BASE_URL,
} from './scripted-service';
export { forgetPasskeyFacility } from '../biometrics/capability';
export { scriptAppService } from './app-service';
export { shown } from './shown';
export { heldReply, settle } from './waiting';
export { checkoutPayloadForTest } from './checkout-payload';
