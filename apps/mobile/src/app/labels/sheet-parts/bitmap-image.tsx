import { Image } from 'react-native';

export interface LabelImageProps {
  /** A data address. */
  readonly uri: string;
  readonly 'aria-label': string;
}

const FILL = { width: '100%', height: '100%' } as const;

export function BitmapImage({ uri, ...props }: LabelImageProps) {
  return <Image {...props} source={{ uri }} resizeMode="contain" style={FILL} />;
}
