// Each picture in images/ is rendered from the SVG file of the same name.
export { default as brivelLogoImage } from './images/logo.png';

export const BRIVEL_LOGO_SIZE = { width: 1560, height: 1148 } as const;
