import { SVG_DATA_PREFIX } from '@brivel/printing';
import { SvgXml } from 'react-native-svg';
import { BitmapImage, type LabelImageProps } from './bitmap-image';

/** Android's image view draws no SVG, which is what a demo's preview is. */
export function LabelImage({ uri, ...props }: LabelImageProps) {
  if (!uri.startsWith(SVG_DATA_PREFIX)) return <BitmapImage uri={uri} {...props} />;
  const xml = decodeURIComponent(uri.slice(SVG_DATA_PREFIX.length));
  return <SvgXml {...props} accessible xml={xml} width="100%" height="100%" />;
}
