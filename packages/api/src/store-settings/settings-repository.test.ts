import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { failure, scriptAppService } from '../testing';
import { menuBoardSettingsApi, settingsParityRepository as repository } from './index';

const MB = 1024 * 1024;
const photo = { filename: 'taco.png', mimeType: 'IMAGE/PNG', data: `data:image/png;base64,${btoa('pixels')}` };
const video = { ...photo, mimeType: 'video/mp4' };
const { uploadProductMedia, uploadPromotionMedia, uploadSlideMedia } = menuBoardSettingsApi;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('a photo goes up as a form, with the session’s token and nothing of the client’s', async () => {
  const service = scriptAppService({ 'POST menuboard/products/5/media': Response.json({ url: 'images/5.png' }) });
  const fetch = vi.spyOn(testDevice, 'fetch');
  expect(await uploadProductMedia(5, { ...photo, size: 10 * MB })).toBe('images/5.png');

  const headers = service.requests[0]?.headers ?? {};
  expect(Object.keys(headers)).toEqual(['authorization', 'content-type', 'tenant-name', 'x-tenant-name']);
  const form = await new Response(fetch.mock.calls[0]?.[1]?.body).text();
  expect(form).toContain('name="file"; filename="taco.png"\r\nContent-Type: image/png\r\n\r\npixels\r\n');
  expect(headers['content-type']).toBe(`multipart/form-data; boundary=${form.slice(2, form.indexOf('\r'))}`);
});

test.each([
  ['Choose a JPEG, PNG, or WebP image.', () => uploadProductMedia(5, video)],
  ['Product images must be 10 MB or smaller.', () => uploadProductMedia(5, { ...photo, size: 10 * MB + 1 })],
  ['The selected image is unavailable.', () => uploadProductMedia(5, { ...photo, data: '' })],
  ['Promotion videos must be 100 MB or smaller.', () => uploadPromotionMedia({ ...video, size: 100 * MB + 1 })],
  ['Menu board images must be 10 MB or smaller.', () => uploadSlideMedia({ ...photo, size: 11 * MB })],
])('"%s" is said before anything is sent', async (message, upload) => {
  const service = scriptAppService();
  await expect(upload()).rejects.toThrow(message);
  expect(service.requests).toEqual([]);
});

test.each([
  ['{"message":" ","error":"Too dark"}', 400, 'Too dark'],
  ['Bad gateway', 502, 'Bad gateway'],
  ['', 500, 'Product image upload failed (500).'],
  ['{}', 200, 'Product image upload failed (200).'],
])('an upload answered with %j (%i) fails once, without a retry', async (reply, status, message) => {
  const service = scriptAppService({ 'POST menuboard/products/5/media': new Response(reply, { status }) });
  await expect(uploadProductMedia(5, photo)).rejects.toThrow(new Error(message));
  expect(service.requests).toHaveLength(1);
});

test('a board’s stored settings lie over the defaults, which stand alone when the read fails', async () => {
  scriptAppService({
    'GET menuboard/settings?storeId=1': { enabled: true, pageCount: 4 },
    'GET menuboard/settings?storeId=2': failure(404),
  });
  expect(await repository.menuBoard.loadSettings(1, 9)).toMatchObject({ enabled: true, pageCount: 4, menuId: 9 });
  expect(await repository.menuBoard.loadSettings(2, 9)).toMatchObject({ enabled: false, pageCount: 2, storeId: 2 });
});

test('what is new is posted, what is typed is encoded, and nothing is asked for no categories', async () => {
  const service = scriptAppService({ 'GET working-days/categories?ids=1,2': failure(404) });
  await repository.menuBoard.saveSlide({ id: 0 });
  await repository.menuBoard.savePromotion({ id: 3 });
  await repository.menuBoard.rejectPairing('A/B');
  await repository.emailSender.disconnect();
  await repository.emailSender.disconnect('MARKETING');
  expect(await repository.workspace.fetchCategoryWorkingDays([])).toEqual({});
  expect(await repository.workspace.fetchCategoryWorkingDays([1, 2])).toEqual({});
  expect(service.requests.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'POST menuboard/slides',
    'PUT menuboard/promotions/3',
    'POST menuboard/activation/A%2FB/reject',
    'DELETE email-senders',
    'DELETE email-senders?purpose=MARKETING',
    'GET working-days/categories?ids=1,2',
  ]);
});
