import type { ApiClient } from '../../client';
import { type Id, path } from '../../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';
import { type AssistantStreamHandlers, readAssistantStream } from './reply-stream';

type Attachments = readonly RequestBody[] | null;

interface Cancellable {
  readonly signal?: AbortSignal;
}

export interface AssistantTurn {
  /** "MESSAGE", "CLIENT_ACTION" for a test on the device, or any other for an action that waits for approval. */
  readonly kind: string;
  readonly message?: string | null;
  readonly pendingActionId?: Id | null;
  readonly toolName?: string | null;
  readonly actionArgs?: Readonly<Record<string, unknown>> | null;
  readonly actionSummary?: string | null;
}

interface AssistantMessage {
  readonly role: string;
  readonly content?: string | null;
}

/** The store assistant, which runs on the service. */
export function createAssistantDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'reports', ...NO_CACHE });

  return operations({
    status: () => api.get('assistant/status'),
    listSessions: () => api.get('assistant/sessions'),
    createSession: (title?: string | null, surface: string = 'web', extra?: RequestBody) =>
      api.post<{ readonly id: number }>('assistant/sessions', { title, surface, ...extra }),
    getMessages: (sessionId: Id) => api.get<AssistantMessage[]>(path`assistant/messages/${sessionId}`),
    deleteSession: (sessionId: Id) => api.delete(path`assistant/sessions/${sessionId}`),
    shareSession: (sessionId: Id, visibility: string = 'INTERNAL') =>
      api.post(path`assistant/sessions/${sessionId}/share`, { visibility }),
    getSharedConversation: (shareId: Id) => api.get(path`assistant/shared/${shareId}`),
    revokeShare: (shareId: Id) => api.delete(path`assistant/shared/${shareId}`),

    send: (sessionId: Id, content: string, attachments?: Attachments, options?: Cancellable) =>
      api.post<AssistantTurn>(path`assistant/send/${sessionId}`, message(content, attachments), {
        signal: options?.signal,
      }),
    /** Resolves with the final turn. */
    async sendStream(
      sessionId: Id,
      content: string,
      attachments?: Attachments,
      handlers: AssistantStreamHandlers = {},
    ) {
      const body = message(content, attachments);
      const response = await client.postStream(path`assistant/send-stream/${sessionId}`, body, {
        signal: handlers.signal,
      });
      return readAssistantStream(response, handlers);
    },
    regenerate: (sessionId: Id, options?: Cancellable) =>
      api.post(path`assistant/regenerate/${sessionId}`, {}, { signal: options?.signal }),
    stopGenerating: (sessionId: Id) => api.post(path`assistant/stop/${sessionId}`, {}),

    confirmAction: (actionId: Id, approved: boolean) =>
      api.post<AssistantTurn>(path`assistant/confirm/${actionId}`, { approved }),
    submitClientResult: (actionId: Id, result: string, deviceId?: string | null) =>
      api.post<AssistantTurn>(path`assistant/client-result/${actionId}`, deviceId ? { result, deviceId } : { result }),

    getUsage: (id: Id) => api.get(path`assistant/usage/${id}`),
    listActions: () => api.get('assistant/actions'),
    getBalance: () => api.get('assistant/balance'),
    addKnowledgeDocument: (filename: string, mimeType: string, data: string) =>
      api.post('assistant/knowledge/document', { filename, mimeType, data }),
  });
}

export type AssistantDomain = ReturnType<typeof createAssistantDomain>;

function message(content: string, attachments: Attachments | undefined) {
  return attachments?.length ? { content, attachments } : { content };
}
