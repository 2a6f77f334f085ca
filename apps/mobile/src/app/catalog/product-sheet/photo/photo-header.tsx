import { canEditCatalog, productMenuId } from '@brivel/catalog';
import { connectivityStore, useActiveCashierSession, useAuthStore, useConnectivityStore } from '@brivel/core';
import { textOf } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { Icon, space, Spinner, Text, Touchable, useCannabisLoadingPicture, useNameTint } from '@brivel/ui';
import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useFlow } from '../../../common';
import { createPhotoFlow } from './photo-flow';
import { useProductImage } from './use-product-image';

interface PhotoHeaderProps {
  readonly product: ProductDetail;
  readonly storeId?: number | null;
  readonly cannabis: boolean;
  readonly size: number;
}

/** The product's picture, which a manager who is online can replace. Each product gets a new one. */
export function PhotoHeader({ product, storeId, cannabis, size }: PhotoHeaderProps) {
  const [flow, { uploadedImageUri, photoBusy }] = useFlow(createPhotoFlow);
  const { backgroundColor, color } = useNameTint(textOf(product.name));
  const profileRole = useAuthStore((account) => account.profileRole);
  const accountStoreId = useAuthStore((account) => account.storeId);
  const actingCashierRole = useActiveCashierSession().cashierRole;
  const isConnected = useConnectivityStore(connectivityStore.isConnected);
  const placeholder = useCannabisLoadingPicture();
  const ownUri = useProductImage(product);
  // Keeps the address that failed rather than a flag, so a new upload under another address is
  // tried afresh without any reset.
  const [failedUri, setFailedUri] = useState<string | null>(null);

  // A null id turns into 0 and one that is no number into NaN. Neither is above 0, so such a
  // product's photo can't be edited.
  const menuId = Number(productMenuId(product));
  const canEditPhoto = canEditCatalog({ profileRole, actingCashierRole }) && isConnected && menuId > 0;
  // The upload comes first, because `product` may still carry the old link after the photo was
  // replaced.
  const uri = uploadedImageUri ?? ownUri;
  const showsPhoto = uri !== null && uri !== failedUri;
  // The store given by the sheet wins over the account's own, which is used when the sheet names
  // none.
  const target = { storeId: storeId ?? accountStoreId, menuId, productId: product.id };
  const invitation = (
    <Text variant="label" align="center" style={[styles.invitation, { color }]}>
      Add a picture
    </Text>
  );

  function content() {
    if (photoBusy) return <Spinner />;
    if (showsPhoto) {
      return (
        <Image
          aria-label="Product photo"
          source={{ uri }}
          resizeMode="contain"
          resizeMethod="resize"
          onError={() => setFailedUri(uri)}
          style={StyleSheet.absoluteFill}
        />
      );
    }
    if (cannabis && placeholder) {
      return (
        <>
          <Image {...placeholder} aria-label="Cannabis picture placeholder" style={styles.placeholder} />
          {invitation}
        </>
      );
    }
    return (
      <View accessible role="img" aria-label="No product photo. Add a picture." style={styles.mark}>
        <Icon name="camera" color={color} size={size / 4} strokeWidth={1.6} />
        {invitation}
      </View>
    );
  }

  return (
    <Touchable
      aria-label={photoBusy ? 'Uploading product photo' : showsPhoto ? 'Replace product photo' : 'Add a picture'}
      disabled={!canEditPhoto || photoBusy}
      onPress={() => void flow.openPhotoChoices(target, showsPhoto)}
      style={[styles.frame, { width: size, height: size, backgroundColor }]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
      // Without the right to add a picture, the invitation fades; a photo stays clear.
      disabledStyle={showsPhoto || photoBusy ? styles.unfaded : undefined}
    >
      {content()}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', borderRadius: 16 },
  hovered: { opacity: 0.85 },
  pressed: { opacity: 0.7 },
  unfaded: { opacity: 1 },
  mark: { alignItems: 'center', gap: space.xs },
  placeholder: { width: '64%', height: '64%' },
  invitation: { fontSize: 13 },
});
