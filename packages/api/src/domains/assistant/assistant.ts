import { asRecord, isFiniteNumber, recordsIn, stringOrNull, textOf } from '@brivel/core/values';
import type { ApiClient } from '../../client';
import { type Id, path } from '../../paths';
import { LONG_WORK, createdId, NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';
import { type AssistantStreamHandlers, readAssistantStream } from './reply-stream';

type Attachments = readonly RequestBody[] | null;

interface Cancellable {
  readonly signal?: AbortSignal;
}

export interface AssistantTurn {
  /** "MESSAGE", "CLIENT_ACTION" for a test on the device, or any other for an action that waits for approval. */
  readonly kind: string;
  readonly message: string | null;
  /** What the answer goes to. Only a "MESSAGE" has none. */
  readonly pendingActionId: Id | null;
  readonly toolName: string | null;
  readonly actionArgs: unknown;
  readonly actionSummary: string | null;
}

interface AssistantMessage {
  readonly role: string;
  readonly content: string;
}

function readTurn(reply: unknown): AssistantTurn {
  const { kind, message, pendingActionId: id, toolName, actionArgs, actionSummary } = asRecord(reply);
  const pendingActionId = isFiniteNumber(id) ? id : stringOrNull(id) || null;
  return {
    // Nobody could approve or decline an action without its id, and the chat would wait for that for ever.
    kind: pendingActionId === null ? 'MESSAGE' : textOf(kind),
    message: stringOrNull(message),
    pendingActionId,
    toolName: stringOrNull(toolName),
    actionArgs,
    actionSummary: stringOrNull(actionSummary),
  };
}

const readMessages = (reply: unknown): AssistantMessage[] =>
  recordsIn(reply).map(({ role, content }) => ({ role: textOf(role), content: stringOrNull(content) ?? '' }));

/** The store assistant, which runs on the service. */
export function createAssistantDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'reports', ...LONG_WORK, ...NO_CACHE });

  return operations({
    status: () => api.get('assistant/status'),
    listSessions: () => api.get('assistant/sessions'),
    /** Gives the new session's id. */
    async createSession(title?: string | null, surface: string = 'web', extra?: RequestBody): Promise<number> {
      const id = createdId(await api.post('assistant/sessions', { title, surface, ...extra }));
      if (id === null) throw new Error('The assistant could not be started.');
      return id;
    },
    getMessages: async (sessionId: Id) => readMessages(await api.get(path`assistant/messages/${sessionId}`)),
    deleteSession: (sessionId: Id) => api.delete(path`assistant/sessions/${sessionId}`),
    shareSession: (sessionId: Id, visibility: string = 'INTERNAL') =>
      api.post(path`assistant/sessions/${sessionId}/share`, { visibility }),
    getSharedConversation: (shareId: Id) => api.get(path`assistant/shared/${shareId}`),
    revokeShare: (shareId: Id) => api.delete(path`assistant/shared/${shareId}`),

    async send(sessionId: Id, content: string, attachments?: Attachments, { signal }: Cancellable = {}) {
      return readTurn(await api.post(path`assistant/send/${sessionId}`, message(content, attachments), { signal }));
    },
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

    confirmAction: async (actionId: Id, approved: boolean) =>
      readTurn(await api.post(path`assistant/confirm/${actionId}`, { approved })),
    submitClientResult: async (actionId: Id, result: string, deviceId?: string | null) =>
      readTurn(await api.post(path`assistant/client-result/${actionId}`, deviceId ? { result, deviceId } : { result })),

    getUsage: (id: Id) => api.get(path`assistant/usage/${id}`),
    listActions: () => api.get('assistant/actions'),
    getBalance: () => api.get('assistant/balance'),
    addKnowledgeDocument: (filename: string, mimeType: string, data: string) =>
      api.post('assistant/knowledge/document', { filename, mimeType, data }),
  });
}

function message(content: string, attachments: Attachments | undefined) {
  return attachments?.length ? { content, attachments } : { content };
}
