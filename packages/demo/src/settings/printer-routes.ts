import type { UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { append, route, type Route, type RouteRequest } from '../routes';
import { nextSettingsId, settingsOf } from './settings-record';

function savePrinter({ state, body }: RouteRequest): UnknownRecord {
  const { printers } = settingsOf(state);
  const printer = printers.find(({ id }) => id === body.id);
  return printer ? Object.assign(printer, body) : append(printers, { ...body, id: nextSettingsId(state) });
}

/** Every write below a printer's path, such as its status or its availability, is merged into the printer. */
function onePrinter({ state, method, body }: RouteRequest, printerId: string): UnknownRecord | null {
  const settings = settingsOf(state);
  const isNamed = ({ id }: UnknownRecord) => id === Number(printerId);
  if (method === 'DELETE') {
    settings.printers = settings.printers.filter((printer) => !isNamed(printer));
    return null;
  }
  const printer = settings.printers.find(isNamed);
  if (!printer || method === 'GET') return printer ?? null;

  const byStatus = body.status ? body.status === 'ACTIVE' : printer.connected;
  return Object.assign(printer, body, { connected: body.reachable ?? body.connected ?? byStatus });
}

export const printerRoutes: readonly Route[] = [
  route('ANY', 'printer/(station|store)/*', ({ state }) => settingsOf(state).printers),
  route('POST PUT', 'printer', savePrinter),
  // The id is the whole segment that begins with a digit: "1x" names no printer, rather than the first.
  route('ANY', 'printer/({n}{text}?)*', onePrinter),
  route('ANY', 'printer/failure-report', ({ state, body }) => ({
    id: nextSettingsId(state),
    ...body,
    createdDate: device.clock.now(),
  })),
];
