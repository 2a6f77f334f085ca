export { AI_TOOLS, type AiTool, type AiToolSection } from './catalogue';
export * from './tool-request';
export * from './tool-result';
