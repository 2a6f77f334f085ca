/*
 * Picker tests run against fake device documents that the local variable and `testDevice` share,
 * so a test changes `documents` and the picker sees it. The multipart test has the standard form
 * parser read the built body back, as a server would. The print cache test starts two real hosts,
 * one after the other, on the same temporary folder.
 */
import { File } from 'node:buffer';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test } from 'vitest';
import { createFakeDocuments, testDevice, type FakeDocuments } from '../testing';
import { connectPage, startTestHost, temporaryFolder } from '../testing/host-page';
import { nativeDocumentPicker } from './document-picker';
import { multipartFileBody } from './multipart';

const { takePhoto, pickLogoImage, pickDocument } = nativeDocumentPicker;
/**
 * Passes all the logo checks as it stands, so each case below fails or passes by the one field it
 * changes.
 */
const LOGO = { filename: 'logo.png', mimeType: 'image/png', data: 'data:image/png;base64,AAEC', size: 3 };

describe('the picker', () => {
  let documents: FakeDocuments;
  beforeEach(() => void (testDevice.documents = documents = createFakeDocuments()));

  test('says which build is needed where the device has none', async () => {
    testDevice.documents = {};
    await expect(takePhoto()).rejects.toThrow('Taking photos requires an updated');
    await expect(pickLogoImage()).rejects.toThrow('Logo upload requires an updated');
    await expect(pickDocument()).rejects.toThrow('Native document picker is unavailable');
  });

  test('opens no camera without the permission; backing out is null, except of a document', async () => {
    await expect(takePhoto()).rejects.toThrow('Allow camera access');
    expect(documents.opened).toEqual([]);
    testDevice.granted.add('camera');
    // Callers of these two test for null, while a caller of `pickDocument` has to catch the cancel
    // code.
    expect([await takePhoto(), await pickLogoImage()]).toEqual([null, null]);
    await expect(pickDocument()).rejects.toMatchObject({ code: 'E_DOCUMENT_CANCELLED' });

    // An error without the cancel code must reach the caller and not turn into null.
    documents.takePhoto = () => Promise.reject(new Error('The camera is busy.'));
    await expect(takePhoto()).rejects.toThrow('The camera is busy.');
  });

  // The limit is inclusive: 5 * 1024 * 1024 = 5,242,880 passes and one byte more fails. An unknown
  // size counts as too large.
  test.each([
    [{ size: 5_242_880 }, true],
    [{ mimeType: 'image/jpeg' }, true],
    [{ size: 5_242_881 }, false],
    [{ size: undefined }, false],
    [{ filename: '' }, false],
    [{ mimeType: 'image/webp' }, false],
    [{ data: 'file:///logo.png' }, false],
  ])('a logo with %o passes: %s', async (change, passes) => {
    documents.picked = { ...LOGO, ...change };
    const refusal = new Error('Select a PNG or JPEG logo of 5 MB or smaller.');
    // The catch turns a rejection into a value, so one assertion serves both outcomes.
    expect(await pickLogoImage().catch((error: unknown) => error)).toEqual(passes ? documents.picked : refusal);
  });

  test('refuses a bad limit before it opens, and a file over the limit unless it is a video', async () => {
    for (const maxBytes of [0, 1.5, 10_485_761]) await expect(pickDocument({ maxBytes })).rejects.toThrow('Invalid');
    expect(documents.opened).toEqual([]);

    const pick = (change: object) => {
      documents.picked = { ...LOGO, ...change };
      return pickDocument({ maxBytes: 30 });
    };
    // The data's length is checked apart from the stated size: with a limit of 30, 296 characters
    // pass and 297 fail, although the size below is still 3.
    await pick({ size: 30, data: 'x'.repeat(296) });
    await pick({ size: 31, mimeType: 'video/mp4' });
    await expect(pick({ size: 31 })).rejects.toThrow('exceeds the permitted byte limit');
    await expect(pick({ data: 'x'.repeat(297) })).rejects.toThrow('exceeds the permitted byte limit');
    // With neither data nor an address there is nothing to read the file from.
    await expect(pick({ data: undefined })).rejects.toThrow('could not be read');
  });

  test('falls back to the plain picker, the address and a general type', async () => {
    delete documents.pickDocumentWithOptions;
    // No size is given here and the document still passes, unlike a logo. The empty type counts as
    // missing.
    documents.picked = { filename: 'menu', uri: 'content://7', mimeType: '' };
    expect(await pickDocument()).toMatchObject({ data: 'content://7', mimeType: 'application/octet-stream' });
  });
});

test.each(['data:image/png;base64,AP8NCg==', 'content://7'])(
  'a server reads the file of %s from the form',
  async (source) => {
    // 255 is no valid UTF-8 and 13, 10 is a line break, so the bytes survive only if the body is
    // never treated as text or trimmed.
    testDevice.files.set('content://7', Uint8Array.of(0, 255, 13, 10));
    // Unescaped, the quote would end the file name and the line break would begin a second
    // "Content-Type".
    const filename = 'piña"\r\nContent-Type: text/html.png';
    const { body, contentType } = await multipartFileBody({ name: 'file', source, filename, mimeType: 'image/png' });

    const form = await new Response(body, { headers: { 'Content-Type': contentType } }).formData();
    // React Native's declarations hide the standard `get` and `File`.
    const [file]: unknown[] = form.getAll('file');
    if (!(file instanceof File)) throw new Error('The form holds no file.');
    // The parser turns the percent escapes back, so the name returns whole and the type is still
    // the one passed in.
    expect([file.name, file.type]).toEqual([filename, 'image/png']);
    expect([...new Uint8Array(await file.arrayBuffer())]).toEqual([0, 255, 13, 10]);
  },
);

test("the host's print cache outlasts a restart in private files, and a key can name no other file", async () => {
  const dataDir = temporaryFolder();
  const [key, large] = ['a1'.repeat(32), 'é'.repeat(3_000_000)];
  const first = await startTestHost({ dataDir });
  const { writePrintCache } = connectPage(first).printCache;
  // Both writes start at once. The later call must win, which the read after the restart shows.
  expect(await Promise.all([writePrintCache(key, 'older'), writePrintCache(key, large)])).toEqual([true, true]);
  await expect(writePrintCache('../secrets.key', '')).rejects.toThrow('Invalid print cache key.');
  // The second host can't own the folder until the first has let it go.
  await first.close();

  const { readPrintCache } = connectPage(await startTestHost({ dataDir })).printCache;
  // Compared outside the matcher, so a failure doesn't print millions of characters.
  expect((await readPrintCache(key)) === large).toBe(true);
  expect(await readPrintCache('0'.repeat(64))).toBeNull();
  await expect(readPrintCache('../secrets.key')).rejects.toThrow('Invalid print cache key.');
  expect(readdirSync(join(dataDir, 'print-cache'))).toEqual([key]);
  // The mask keeps the rights of group and others: 0o600 gives 0, while 0o644 would give 0o044.
  expect(statSync(join(dataDir, 'print-cache', key)).mode & 0o077).toBe(0);
});
