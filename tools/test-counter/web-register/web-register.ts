import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import { text } from 'node:stream/consumers';
import { errorMessage } from '@brivel/core/values';
import { FRAME_PAGE_SCRIPT } from '@brivel/device/testing';
import { testAccount, type TestService } from '../../test-service';
import type { CounterDevices } from '../devices';
import { LOOPBACK, startSwitchedServer } from '../switched-server';

type Reply = [status: number, type: string, body: string];

/** A page in the web register's place. It speaks the bridge's protocol, as the account's owner. */
export async function startWebRegister(
  service: TestService,
  devices: CounterDevices,
  { tenant, email } = testAccount('ready'),
) {
  const addressOf = (device: { readonly host: string; readonly port: number }) => ({
    host: device.host,
    port: device.port,
  });

  function shop() {
    const { products, orders } = service.business(tenant).demo();
    const dish = products.find(({ name }) => name === 'Green Chile Burrito');
    return {
      tenant,
      email,
      orderId: orders.find(({ paid }) => !paid)?.id,
      line: { productId: dish?.id, categoryId: dish?.categoryId, name: dish?.name, qty: 1, unitPrice: dish?.price },
      scale: addressOf(devices.scale),
      receiptPrinter: addressOf(devices.receiptPrinter),
      kitchenPrinter: addressOf(devices.kitchenPrinter),
      labelPrinter: addressOf(devices.labelPrinter),
    };
  }

  async function answer(request: IncomingMessage): Promise<Reply> {
    const asked = `${request.method} ${request.url}`;
    if (asked === 'GET /') {
      const page = await readFile(new URL('web-register.html', import.meta.url), 'utf8');
      const head = `<script>${FRAME_PAGE_SCRIPT}\nconst shop = ${JSON.stringify(shop())};</script>`;
      return [200, 'text/html; charset=utf-8', page.replace('<!-- frame script and shop -->', () => head)];
    }
    if (asked === 'POST /kitchen-requests') {
      return [200, 'application/json', JSON.stringify(service.business(tenant).kitchenRequests.splice(0))];
    }
    if (asked !== 'POST /sign-in') return [404, 'text/plain', `The web register does not know ${asked}.`];
    // The service answers no page of another origin, so the page's own server asks.
    const headers = { 'Content-Type': 'application/json', 'tenant-name': tenant };
    const reply = await fetch(`${service.url}authenticate`, { method: 'POST', headers, body: await text(request) });
    return [reply.status, 'application/json', await reply.text()];
  }

  const server = createServer((request, response) => {
    void answer(request)
      .catch((error: unknown): Reply => [502, 'text/plain', errorMessage(error, 'The request failed.')])
      .then(([status, type, body]) =>
        response.writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(body),
      );
  });
  const { power, port: takenPort } = await startSwitchedServer(server, LOOPBACK, 0);
  return { ...power, url: `http://${LOOPBACK}:${takenPort}/` };
}
