import { lightNativeTheme, useAuthStore } from '@brivel/core';
import {
  BusyOverlay,
  isCannabisLoadingBusinessType,
  ThemeScope,
  useCannabisLoadingPicture,
  type BusyOverlayProps,
} from '@brivel/ui';
import { Image, StyleSheet } from 'react-native';

export interface SavingOverlayProps extends Pick<BusyOverlayProps, 'visible' | 'text' | 'onShow' | 'onDismiss'> {
  readonly title?: string;
  /** Left out, it is the account's. */
  readonly businessType?: string;
}

/** The wait that nobody can dismiss. Its card is light in every theme, since the pictures are drawn for white. */
export function SavingOverlay({ title, businessType, ...overlay }: SavingOverlayProps) {
  const accountType = useAuthStore((account) => account.businessType);
  const picture = useCannabisLoadingPicture();
  const showsPicture = picture && isCannabisLoadingBusinessType(businessType ?? accountType);
  return (
    <ThemeScope theme={lightNativeTheme}>
      <BusyOverlay
        {...overlay}
        title={title ?? 'Saving...'}
        indicator={showsPicture ? <Image {...picture} style={styles.picture} /> : undefined}
      />
    </ThemeScope>
  );
}

const styles = StyleSheet.create({ picture: { width: 72, height: 72 } });
