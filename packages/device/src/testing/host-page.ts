/*
 * Runs a real device host for a test and connects to it as a page would, over a WebSocket. The
 * host's `url` and `token` are what a page needs to open its channel. Folders and hosts register
 * their own clean-up, so they must be made while a test is running.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { createChannel } from '../browser/channel';
import { createHostedFacilities } from '../browser/hosted-facilities';
import { channelAddress } from '../channel/protocol';
import { startDeviceHost, type DeviceHost, type DeviceHostOptions } from '../host';

export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-host-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** A real device host that lasts for one test. */
export async function startTestHost(options: Partial<DeviceHostOptions> = {}): Promise<DeviceHost> {
  const host = await startDeviceHost({
    port: 0,
    buildConfig: {},
    serveFiles: (_, response) => response.end('the page'),
    ...options,
    dataDir: options.dataDir ?? temporaryFolder(),
  });
  // Registered after the temporary folder's clean-up. Vitest runs these in reverse order, so the
  // host closes before its folder is removed.
  onTestFinished(host.close);
  return host;
}

export function openChannelSocket({ url, token }: Pick<DeviceHost, 'url' | 'token'>, pageId = 'page'): WebSocket {
  // Node sends no Origin header of its own accord, so the page's origin is passed explicitly.
  const { host, origin } = new URL(url);
  return new WebSocket(`ws://${host}${channelAddress(token, pageId)}`, { origin });
}

/** The browser's own side of the channel, without a browser. Channels with one `pageId` don't replace each other. */
export function connectPage(host: Pick<DeviceHost, 'url' | 'token'>, pageId?: string) {
  let socket: WebSocket | undefined;
  const onReplaced = vi.fn<() => void>();
  // The channel calls this for each socket it opens, so `goAway` cuts the latest one, without a
  // closing handshake.
  const channel = createChannel(() => (socket = openChannelSocket(host, pageId)), onReplaced);
  return { ...createHostedFacilities(channel), onReplaced, goAway: () => socket?.terminate() };
}
