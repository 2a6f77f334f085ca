export { printTemplateProvenance } from './provenance';
export { printTemplates, type PrintTemplates } from './template-port';
export type * from './template.types';
