// Guides and the assistant.
export {
  createAssistantChat,
  isChatEnabled,
  type AssistantChat,
  type AssistantChatState,
  type ChatSetting,
} from './assistant/assistant-chat';
export {
  canBeConfirmed,
  mobileGuidanceActionSupported,
  runMobileGuidanceDeviceAction,
} from './device-tests/device-actions';
export { chooseGuidancePrinter } from './device-tests/printer-tests';
export { inspectMobileGuidanceQueues } from './device-tests/queue-inspection';
export * from './guides';
export * from './parity';
export { mergeGuidanceAnswers } from './sessions/merge-answers';
export { guidanceStorageKey, type GuidanceScope } from './sessions/scope';
export { guidanceOperationId } from './sessions/service-sessions';
export { useGuidedHelp } from './sessions/use-guided-help';
export * from './store-launch';
export { useGuidanceLocale, useMobileGuidance, type MobileGuidance } from './use-mobile-guidance';
