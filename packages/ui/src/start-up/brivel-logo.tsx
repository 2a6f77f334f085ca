import { BRIVEL_LOGO_SIZE, brivelLogoImage } from '@brivel/branding';
import { Image, type ImageProps } from 'react-native';

export interface BrivelLogoProps extends Pick<ImageProps, 'style' | 'onLoadEnd' | 'fadeDuration'> {
  readonly width?: number;
}

export function BrivelLogo({ width = 120, style, ...props }: BrivelLogoProps) {
  const height = (width * BRIVEL_LOGO_SIZE.height) / BRIVEL_LOGO_SIZE.width;
  return (
    <Image
      {...props}
      source={brivelLogoImage}
      accessible
      aria-label="Brivel"
      resizeMode="contain"
      style={[{ width, height }, style]}
    />
  );
}
