import { scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { expect, test } from 'vitest';
import { bundledGuidanceCatalog as catalog } from '../built-in/catalog';
import { createAssistantChat, type ChatSetting } from './assistant-chat';

const SETTING: ChatSetting = {
  catalog,
  locale: 'en',
  deviceId: 'd1',
  online: true,
  roleAllowed: true,
  context: {
    businessType: 'restaurant',
    capabilities: [],
    allowedActionIds: [],
    permissions: [],
    runtime: 'android',
    catalogVersion: catalog.version,
    ai: { eligible: true },
  },
  session: {
    id: 7,
    guideId: 'scanner.setup',
    guideVersion: catalog.version,
    revision: 1,
    answers: {},
    currentStepId: 'test',
    status: 'IN_PROGRESS',
    findings: [],
    observations: [],
    updatedAt: '2026-10-01T09:00:00Z',
  },
};

test.each([
  ['no answer', null, ''],
  ['an answer without words', { kind: 'MESSAGE', message: { text: 'Hello' } }, ''],
  ['an action that nobody could approve', { kind: 'CONFIRM', actionSummary: 'Add a register' }, ''],
  ['words without a kind', { message: 'Hello' }, 'Hello'],
])('%s leaves the chat open, and an unanswered question ready to be sent again', async (_, reply, words) => {
  resetCoreState();
  await signInForTest();
  scriptAppService({ 'POST assistant/sessions': { id: 5 }, 'POST assistant/send/5': reply });
  const chat = createAssistantChat('a guide');
  for (let tries = 0; tries < 2; tries += 1) {
    chat.type('Why no beep?');
    await chat.send(SETTING);
  }
  const question = { role: 'user', content: 'Why no beep?' };
  const answer = { role: 'assistant', content: words };
  expect(chat.getState()).toMatchObject({
    lines: words ? [question, answer, question, answer] : [question],
    typed: words ? '' : 'Why no beep?',
    hasFailed: !words,
    pendingTurn: null,
    busy: false,
  });
});
