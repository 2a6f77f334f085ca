import { asRecord } from '@brivel/core/values';
import type { ApiClient, ApiPlatformAdapter } from '../client';
import { operations, serviceCalls, type RequestBody } from '../domains/support';
import { encoded, path, type Id } from '../paths';
import { PRODUCT_MEDIA, PROMOTION_MEDIA, SLIDE_MEDIA, uploadMedia, type UploadFile } from './media-upload';
import { settingsFallback, type MenuBoardSettings } from './menu-board-settings';

/** A slide or a promotion; one without an id is new. */
export interface MenuBoardContent {
  readonly id?: Id | null;
  readonly [member: string]: unknown;
}

export function createMenuBoardSettingsApi(client: ApiClient, adapter: ApiPlatformAdapter) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    async loadSettings(storeId: number, menuId: number | null): Promise<MenuBoardSettings> {
      // A board whose settings cannot be read starts from the defaults, switched off.
      const stored = await api.get(path`menuboard/settings?storeId=${storeId}`).catch(() => null);
      return { ...settingsFallback(storeId, menuId), ...asRecord(stored) };
    },
    saveSettings: (settings: MenuBoardSettings) => api.put('menuboard/settings', settings),

    fetchDevices: (storeId: Id) => api.get(path`menuboard/devices?storeId=${storeId}`),
    updateDevice: (id: Id, changes: RequestBody) => api.patch(path`menuboard/devices/${id}`, changes),
    deleteDevice: (id: Id) => api.delete(path`menuboard/devices/${id}`),
    fetchActivation: (code: string) => api.get(path`menuboard/activation/${encoded(code)}`),
    approvePairing: (code: string, approval: RequestBody) =>
      api.post(path`menuboard/activation/${encoded(code)}/approve`, approval),
    rejectPairing: (code: string) => api.post(path`menuboard/activation/${encoded(code)}/reject`, {}),

    fetchAds: (storeId: Id) => api.get(path`menuboard/ads?storeId=${storeId}`),
    deleteAd: (id: Id) => api.delete(path`menuboard/ads/${id}`),

    fetchSlides: (storeId: Id) => api.get(path`menuboard/slides?storeId=${storeId}`),
    saveSlide: (slide: MenuBoardContent) =>
      slide.id ? api.put(path`menuboard/slides/${slide.id}`, slide) : api.post('menuboard/slides', slide),
    deleteSlide: (id: Id) => api.delete(path`menuboard/slides/${id}`),

    fetchPromotions: (storeId: Id) => api.get(path`menuboard/promotions?storeId=${storeId}`),
    savePromotion: (promotion: MenuBoardContent) =>
      promotion.id
        ? api.put(path`menuboard/promotions/${promotion.id}`, promotion)
        : api.post('menuboard/promotions', promotion),
    duplicatePromotion: (id: Id) => api.post(path`menuboard/promotions/${id}/duplicate`, {}),
    deletePromotion: (id: Id) => api.delete(path`menuboard/promotions/${id}`),

    fetchSchedules: (storeId: Id) => api.get(path`menuboard/schedules?storeId=${storeId}`),
    deleteSchedule: (id: Id) => api.delete(path`menuboard/schedules/${id}`),

    uploadSlideMedia: (file: UploadFile) => uploadMedia(adapter, 'menuboard/slides/media', file, SLIDE_MEDIA),
    uploadPromotionMedia: (file: UploadFile) =>
      uploadMedia(adapter, 'menuboard/promotions/media', file, PROMOTION_MEDIA),
    uploadProductMedia: (productId: Id, file: UploadFile) =>
      uploadMedia(adapter, path`menuboard/products/${productId}/media`, file, PRODUCT_MEDIA),
  });
}
