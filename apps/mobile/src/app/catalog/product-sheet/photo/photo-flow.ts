/*
 * Lets staff take or pick a photo, checks it and uploads it for one product. `openPhotoChoices` is
 * the way in: it asks for the source and hands the answer to `choosePhoto`, which gets the file
 * from `photoFrom`. The store holds the address of the last upload and a busy flag that keeps a
 * second upload from starting beside the first.
 */
import { catalogEditRepository } from '@brivel/catalog';
import { createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, isDocumentCancelled, nativeDocumentPicker, type PickedFile } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';

export interface PhotoTarget {
  readonly storeId: number | null;
  readonly menuId: number;
  readonly productId: number;
}

export type PhotoSource = 'library' | 'camera';

const PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp'];
/**
 * That is 10 × 1024 × 1024 bytes. A file of exactly this size passes, and one byte more is
 * refused.
 */
const MOST_BYTES = 10_485_760;

async function photoFrom(source: PhotoSource): Promise<PickedFile | null> {
  const photo = await (source === 'camera'
    ? nativeDocumentPicker.takePhoto()
    : nativeDocumentPicker.pickDocument({ maxBytes: MOST_BYTES, mimeTypes: PHOTO_TYPES }));
  if (!photo) return null;
  // The picker's limits don't apply to the camera, so both sources are checked here. Case is
  // ignored, so `image/PNG` passes, but a photo without a type is refused.
  if (!PHOTO_TYPES.includes(photo.mimeType?.toLowerCase() ?? '')) throw new Error('Choose a JPEG, PNG, or WebP image.');
  // A photo that doesn't state its size counts as 0 here and goes through.
  if ((photo.size ?? 0) > MOST_BYTES) throw new Error('Product images must be 10 MB or smaller.');
  return photo;
}

/** Takes or picks one product's photo and uploads it at once. */
export function createPhotoFlow() {
  const { getState, subscribe, setState } = createStore<{
    readonly uploadedImageUri: string | null;
    readonly photoBusy: boolean;
  }>({ uploadedImageUri: null, photoBusy: false });

  async function choosePhoto(source: PhotoSource, { storeId, menuId, productId }: PhotoTarget): Promise<void> {
    // Asked again although `openPhotoChoices` has asked, since another upload may have begun while
    // the dialog was open.
    if (getState().photoBusy) return;
    setState({ photoBusy: true });
    try {
      const photo = await photoFrom(source);
      if (!photo) return;
      const file = { ...photo, filename: photo.filename ?? 'photo' };
      setState({ uploadedImageUri: await catalogEditRepository.uploadProductPhoto(storeId, menuId, productId, file) });
      toastMessage.successToastWithClose('Product photo updated.');
    } catch (failure) {
      // Backing out of the camera or the picker is no failure, so it shows no toast. The busy flag
      // is still cleared below.
      if (isDocumentCancelled(failure)) return;
      toastMessage.errorToastWithClose(errorMessage(failure, 'Could not upload product photo.'));
    } finally {
      setState({ photoBusy: false });
    }
  }

  async function openPhotoChoices(target: PhotoTarget, showsPhoto: boolean): Promise<void> {
    if (getState().photoBusy) return;
    const answer = await device.dialogs.show<PhotoSource | 'cancel'>({
      title: showsPhoto ? 'Replace product photo' : 'Product photo',
      message: 'Choose a photo or take one now.',
      buttons: [
        { text: 'Cancel', answer: 'cancel', style: 'cancel' },
        { text: 'Take photo', answer: 'camera' },
        { text: showsPhoto ? 'Replace photo' : 'Add photo', answer: 'library' },
      ],
      dismissAnswer: 'cancel',
    });
    if (answer !== 'cancel') await choosePhoto(answer, target);
  }

  return { getState, subscribe, openPhotoChoices };
}
