export { BitmapImage as LabelImage } from './bitmap-image';
