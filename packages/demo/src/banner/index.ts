export { claimAutomaticDemoExit } from './automatic-exit';
export { openDemoSignup, showDemoResetFailure, switchDemoBusiness } from './banner-actions';
export {
  DEMO_BANNER_TEXTS,
  demoBadges,
  demoPinHint,
  demoTimeLeft,
  formatMobileDemoTimeRemaining,
} from './banner-texts';
export { GUIDED_STEPS } from './guided-steps';
