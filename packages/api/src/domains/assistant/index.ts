export { type AiInsightTool, createAiDomain } from './ai';
export { AI_PROVIDER_OPTIONS, AI_UNLOCK_COPY, type AiProviderOption } from './ai-providers';
export { type AssistantTurn, createAssistantDomain } from './assistant';
export type { AssistantStreamHandlers } from './reply-stream';
