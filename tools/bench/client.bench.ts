import { createServer } from 'node:http';
import { type ApiPlatformAdapter, createApiClient, RequestCoordinator } from '@brivel/api';
import { type BenchRow, medianMs } from './measure';

const PRODUCTS = Array.from({ length: 20 }, (_, id) => ({ id, name: `Product ${id}`, price: 4.5, active: true }));
const REPLY = JSON.stringify({ data: PRODUCTS });
const SESSION = { tenantName: 'cafe', bearerToken: 'k'.repeat(200), cashierId: 7, drawerId: 1, stationId: 2 };
const RUNS = 2000;

function clientOver(baseUrl: string, send: ApiPlatformAdapter['fetch']) {
  const adapter: ApiPlatformAdapter = {
    getBaseUrl: () => baseUrl,
    getSession: () => SESSION,
    fetch: send,
    generateIdempotencyKey: () => crypto.randomUUID(),
  };
  return createApiClient({ adapter, coordinator: new RequestCoordinator() });
}

const microseconds = async (work: () => Promise<unknown>) => (await medianMs(work, RUNS)) * 1000;

async function measure(where: string, baseUrl: string, send: ApiPlatformAdapter['fetch']): Promise<BenchRow[]> {
  const client = clientOver(baseUrl, send);
  const bare = async (init?: RequestInit) => (await send(`${baseUrl}product`, init)).json();
  const row = async (name: string, call: () => Promise<unknown>, bareCall: () => Promise<unknown>) => ({
    name: `client: ${name}, ${where}`,
    beside: { name: 'bare fetch', value: await microseconds(bareCall) },
    value: await microseconds(call),
    unit: 'µs',
  });

  return [
    await row('read', () => client.get('product', { domain: 'catalog', skipCache: true }), bare),
    await row('cached read', () => client.get('product', { domain: 'workspace' }), bare),
    await row(
      'write',
      () => client.post('product', PRODUCTS, { mutationName: 'createProduct' }),
      () => bare({ method: 'POST', body: JSON.stringify(PRODUCTS) }),
    ),
  ];
}

export async function rows(): Promise<BenchRow[]> {
  const server = createServer((request, response) => request.resume().on('end', () => response.end(REPLY)));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  try {
    const address = server.address();
    if (typeof address !== 'object' || !address) throw new Error('The bench server has no port.');
    return [
      // Without a network, the difference is the client's own cost.
      ...(await measure('no network', 'https://service.test/', async () => new Response(REPLY))),
      ...(await measure('loopback', `http://127.0.0.1:${address.port}/`, fetch)),
    ];
  } finally {
    server.closeAllConnections();
    server.close();
  }
}
