// No caller in the app.
import type { ApiClient } from '../client';
import { encoded, type Id, path } from '../paths';
import { NO_CACHE, NO_RETRIES, operations, type RequestBody, serviceCalls } from './support';

/** Connections through which outside software acts for the business. */
export function createAgentConnectorsDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'settings', ...NO_RETRIES });

  return operations({
    status: () => reads.get('agent-connectors/status'),
    connections: () => reads.get('agent-connectors/connections'),
    activity: () => reads.get('agent-connectors/activity?limit=20'),
    reviewAuthorization: (request: RequestBody) =>
      writes.post('agent-connectors/authorization/review', request, NO_CACHE),
    decideAuthorization: (decision: RequestBody) => writes.post('agent-connectors/authorization/decision', decision),
    revoke: (id: Id) => writes.delete(path`agent-connectors/connections/${encoded(id)}`),
  });
}
