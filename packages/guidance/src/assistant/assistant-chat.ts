import { askAtMost, brivelApi, type AssistantTurn, type Id } from '@brivel/api';
import { createLatest, createStore, type Language } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import type { GuidanceCatalog, GuidanceContext, GuidanceDeviceResult, GuidanceSession } from '@brivel/records';
import { runMobileGuidanceDeviceAction } from '../device-tests/device-actions';
import { needsObservation } from '../rules/availability';

/** The guide that the chat is about, as it stands at the moment of a press. */
export interface ChatSetting {
  readonly context: GuidanceContext | null;
  readonly session: GuidanceSession;
  readonly catalog: GuidanceCatalog;
  readonly locale: Language;
  readonly deviceId: string;
  readonly online: boolean;
  readonly roleAllowed: boolean;
}

interface ChatLine {
  readonly role: 'user' | 'assistant';
  readonly content: string;
}

export interface AssistantChatState {
  readonly lines: readonly ChatLine[];
  readonly typed: string;
  readonly assistantSessionId: number | null;
  /** An action that waits for the operator. Nothing can be sent meanwhile. */
  readonly pendingTurn: AssistantTurn | null;
  /** Its test has run, and waits for what the operator saw. */
  readonly pendingResult: GuidanceDeviceResult | null;
  readonly busy: boolean;
  readonly hasFailed: boolean;
}

const NO_CONVERSATION = {
  lines: [],
  assistantSessionId: null,
  pendingTurn: null,
  pendingResult: null,
  busy: false,
  hasFailed: false,
};

/** The field is locked while the assistant thinks, and the client's own tries could take minutes. */
const LONGEST_ANSWER_MS = 60_000;

const RESULT_STATUS = { SUCCESS: 'ok', MANUAL: 'manual', FAILED: 'error', UNSUPPORTED: 'error' } as const;

function resultText({ outcome, message }: GuidanceDeviceResult, physicallyConfirmed?: boolean): string {
  return JSON.stringify({ status: RESULT_STATUS[outcome], physicallyConfirmed, message });
}

export function isChatEnabled({ online, roleAllowed, context, session }: ChatSetting): boolean {
  return online && roleAllowed && context?.ai?.eligible === true && session.id > 0;
}

function allowedTest({ catalog, context }: ChatSetting, { toolName }: AssistantTurn) {
  const action = catalog.actions.find(
    ({ kind, deviceTool, id }) =>
      kind === 'DEVICE' && deviceTool === toolName && context?.allowedActionIds.includes(id),
  );
  if (!action || !context?.actionsEnabled) throw new Error('This device action is unavailable.');
  return action;
}

// By topic, in memory only. A reconnect closes every screen behind the tabs, and the guide with them.
const unsentQuestions = new Map<string, string>();

/** A chat with the service's assistant. Every reply is the service's; the device makes up none. `topic` names the person and the guide. */
export function createAssistantChat(topic: string) {
  const api = brivelApi.assistant;
  const { getState, setState, subscribe } = createStore<AssistantChatState>({
    ...NO_CONVERSATION,
    typed: unsentQuestions.get(topic) ?? '',
  });
  subscribe(({ typed }) => unsentQuestions.set(topic, typed));
  const conversation = createLatest();
  /** Sent, but without a reply so far. */
  let unanswered = '';

  /** A question that may never have arrived goes back into the field, to be sent again. */
  function returnQuestion(): void {
    if (unanswered) setState({ typed: unanswered });
    unanswered = '';
  }

  function close(): void {
    conversation.cancel();
    returnQuestion();
  }

  function apply(turn: AssistantTurn): void {
    const { lines } = getState();
    unanswered = '';
    setState({
      lines: turn.message ? [...lines, { role: 'assistant', content: turn.message }] : lines,
      pendingTurn: turn.kind === 'MESSAGE' ? null : turn,
      pendingResult: null,
    });
  }

  /** A failure leaves the pending action as it was, to be tried again or declined. */
  async function exchange(ask: (isCurrent: () => boolean) => Promise<AssistantTurn | undefined>): Promise<void> {
    const isCurrent = conversation.hold();
    setState({ busy: true, hasFailed: false });
    try {
      const turn = await ask(isCurrent);
      if (turn && isCurrent()) apply(turn);
    } catch (error) {
      device.log.warn('The assistant could not go on.', error);
      if (isCurrent()) {
        returnQuestion();
        setState({ hasFailed: true });
      }
    }
    if (isCurrent()) setState({ busy: false });
  }

  async function loadHistory(id: Id, isCurrent: () => boolean): Promise<void> {
    const messages = await api.getMessages(id);
    const history = messages.flatMap(({ role, content }): ChatLine[] =>
      role === 'user' || role === 'assistant' ? [{ role, content }] : [],
    );
    // A question may have been asked while the history was on its way.
    if (isCurrent()) setState({ lines: [...history, ...getState().lines] });
  }

  const isReady = (setting: ChatSetting): boolean => isChatEnabled(setting) && !getState().busy;

  return {
    getState,
    subscribe,

    /** Begins afresh, but for the question being typed. Once stopped, replies that are on their way are dropped. */
    open(assistantSessionId: number | null, mayAsk: boolean): Stop {
      const isCurrent = conversation.begin();
      setState({ ...NO_CONVERSATION, assistantSessionId });
      // Without its history the chat starts empty.
      if (assistantSessionId && mayAsk) loadHistory(assistantSessionId, isCurrent).catch(() => undefined);
      return close;
    },

    type: (typed: string) => setState({ typed }),

    async send(setting: ChatSetting): Promise<void> {
      const { typed, lines, pendingTurn, assistantSessionId } = getState();
      const content = typed.trim();
      if (!isReady(setting) || pendingTurn || !content) return;
      unanswered = content;
      const last = lines.at(-1);
      const isSentAgain = last?.role === 'user' && last.content === content;
      setState({ typed: '', lines: isSentAgain ? lines : [...lines, { role: 'user', content }] });
      await exchange(async (isCurrent) => {
        const link = { guidanceSessionId: setting.session.id, deviceId: setting.deviceId };
        const id = assistantSessionId ?? (await api.createSession('Guided help', 'mobile', link));
        if (!isCurrent()) return undefined;
        setState({ assistantSessionId: id });
        const turn = await askAtMost(LONGEST_ANSWER_MS, (signal) => api.send(id, content, null, { signal }));
        if (!turn.message && !turn.pendingActionId) throw new Error('The assistant answered nothing.');
        return turn;
      });
    },

    async decide(setting: ChatSetting, approved: boolean): Promise<void> {
      const turn = getState().pendingTurn;
      const actionId = turn?.pendingActionId;
      if (!isReady(setting) || !turn || !actionId) return;
      await exchange(async (isCurrent) => {
        if (turn.kind !== 'CLIENT_ACTION') return api.confirmAction(actionId, approved);
        if (!approved)
          return api.submitClientResult(actionId, JSON.stringify({ status: 'declined' }), setting.deviceId);

        const action = allowedTest(setting, turn);
        const result = await runMobileGuidanceDeviceAction(action, setting.session, turn.actionArgs, setting.locale);
        if (!isCurrent()) return undefined;
        if (!needsObservation(action)) return api.submitClientResult(actionId, resultText(result), setting.deviceId);
        setState({ pendingResult: result });
        return undefined;
      });
    },

    async observed(setting: ChatSetting, physicallyConfirmed: boolean): Promise<void> {
      const { pendingTurn, pendingResult } = getState();
      const actionId = pendingTurn?.pendingActionId;
      if (!isReady(setting) || !actionId || !pendingResult) return;
      await exchange(() =>
        api.submitClientResult(actionId, resultText(pendingResult, physicallyConfirmed), setting.deviceId),
      );
    },
  };
}

export type AssistantChat = ReturnType<typeof createAssistantChat>;
