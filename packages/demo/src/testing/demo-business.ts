import type { DemoBusinessType } from '@brivel/core';
import { asList, asRecord, parseJson } from '@brivel/core/values';
import { createLocalDemoState } from '../commerce';
import { LOCAL_DEMO_BACKENDS } from '../install';

/** A freshly seeded business, and requests to it written as "VERB path". */
export function demoBusiness(businessType: DemoBusinessType) {
  const state = createLocalDemoState(businessType);

  /** Body and answer pass through JSON, as they do in the router. Undefined when no backend answers. */
  function ask(request: string, body: unknown = {}): unknown {
    const [method = '', path = ''] = request.split(' ');
    for (const backend of LOCAL_DEMO_BACKENDS) {
      const answer = backend(path, method, parseJson(JSON.stringify(body)), state);
      if (answer !== undefined) return parseJson(JSON.stringify(answer));
    }
    return undefined;
  }

  const list = (request: string, body?: unknown) => asList(ask(request, body)).map(asRecord);
  return {
    state,
    ask,
    list,
    record: (request: string, body?: unknown) => asRecord(ask(request, body)),
    ids: (request: string, body?: unknown) => list(request, body).map(({ id }) => id),
  };
}

/** Today's third sale, which the seed leaves open, and its one line. */
export const OPEN_ORDER = 1007;
export const OPEN_LINE = 1006;
