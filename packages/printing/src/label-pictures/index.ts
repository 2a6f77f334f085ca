export * from './label-picture';
export { localDemoLabelPreview, SVG_DATA_PREFIX } from './local-picture';
export { labelBlocksOf } from './read-label';
