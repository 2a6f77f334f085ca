import type { CallCounter } from '../cards/counter-protocol';
import { fromFailure } from '../channel/frames';
import type { Device, Fetch, SqlDatabase } from '../device.types';
import type { Documents } from '../documents/documents.types';
import { holdDatabase } from '../sqlite/database';
import { createTcp, type OpenTcpLink } from '../tcp/tcp';
import { letGo, type Channel } from './channel';
import { createHostedFetch } from './hosted-fetch';

export interface HostedFacilities extends Pick<Device, 'storage' | 'sqlite' | 'tcp'> {
  readonly secrets: NonNullable<Device['secrets']>;
  readonly fetch: Fetch;
  readonly clearCookies: () => Promise<void>;
  readonly printCache: Required<Pick<Documents, 'readPrintCache' | 'writePrintCache'>>;
  readonly callCounter: CallCounter;
}

function hostedDatabase({ call, newHandle }: Channel, name: string): SqlDatabase {
  return {
    execute: (sql, params = []) => call('sqlite.execute', name, sql, params),
    async transaction(work) {
      const handle = newHandle();
      await call('sqlite.begin', handle, name);
      try {
        const result = await work({ execute: (sql, params = []) => call('sqlite.executeIn', handle, sql, params) });
        await call('sqlite.commit', handle);
        return result;
      } catch (error) {
        letGo(call('sqlite.rollback', handle));
        throw error;
      }
    },
    close: () => call('sqlite.close', name),
  };
}

const hostedLinks =
  ({ call, newHandle, listen }: Channel): OpenTcpLink =>
  (target, report) => {
    const handle = newHandle();
    const stopListening = listen(handle, (event, value) => {
      if (event === 'connect') report.connect();
      if (event === 'data' && value instanceof Uint8Array) report.data(value);
      if (event === 'error') report.error(fromFailure(value));
      if (event === 'close') report.close();
    });
    call('tcp.connect', handle, target).catch(report.error);
    return {
      write: (bytes, done) => void call('tcp.write', handle, bytes).then(() => done(), done),
      end: () => letGo(call('tcp.end', handle)),
      destroy() {
        stopListening();
        letGo(call('tcp.destroy', handle));
      },
    };
  };

/** The facilities that live in the device host, as a page reaches them. */
export function createHostedFacilities(channel: Channel): HostedFacilities {
  const { call } = channel;
  return {
    storage: {
      getItem: (key) => call('storage.getItem', key),
      setItem: (key, value) => call('storage.setItem', key, value),
      removeItem: (key) => call('storage.removeItem', key),
      getAllKeys: () => call('storage.getAllKeys'),
      removeMany: (keys) => call('storage.removeMany', keys),
    },
    secrets: {
      getItem: (key) => call('secrets.getItem', key),
      setItem: (key, value) => call('secrets.setItem', key, value),
      removeItem: (key) => call('secrets.removeItem', key),
      saveOfflinePin: (key, pin) => call('secrets.saveOfflinePin', key, pin),
      verifyOfflinePin: (key, pin) => call('secrets.verifyOfflinePin', key, pin),
    },
    sqlite: {
      async open(name) {
        await call('sqlite.open', name);
        const database = hostedDatabase(channel, name);
        return holdDatabase(database, database.close);
      },
    },
    tcp: createTcp(hostedLinks(channel)),
    fetch: createHostedFetch(channel),
    clearCookies: () => call('http.clearCookies'),
    printCache: {
      readPrintCache: (key) => call('printCache.read', key),
      writePrintCache: (key, text) => call('printCache.write', key, text).then(() => true),
    },
    callCounter: async (name, params) => JSON.parse(await call('cardReader.call', name, params)),
  };
}
