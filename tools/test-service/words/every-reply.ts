import { isRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { answersTo, type Choice, type Form, refusalsOf } from './form';
import { asEmptyBody, asNothing, asNull, throughout, whenEmpty } from './records';

const ANY = /./;
const WRITES = /^(POST|PUT|PATCH|DELETE) /;

/** Writes whose answer no caller reads. */
const UNREAD = new RegExp(
  `^(${[
    'PUT (configuration|cannabis-settings|account-settings|order-details)',
    'PATCH (account-settings|station|order)/',
    'DELETE order',
    'POST order/(paid|payment/paid|merge|send-receipt)',
    'POST (cash-drawer/\\d+/open|legal/policies/acceptance|auth/logout|client-lifecycle|native-offline-episodes)',
    'POST workforce/time-clock/change-shared',
    '(POST|PUT|DELETE) user/(create/|update/)?(cashier|employee)',
  ].join('|')})`,
);

/** Lists that may well be empty. */
const LISTS = new RegExp(
  `^GET (${[
    'table',
    'station/store',
    'cash-drawer/store',
    'cannabis-settings',
    'printing/setups\\?',
    'variant-group',
    'addOns',
    'price-tier',
    'product-bundle/active',
    'promo-code/client-type',
    'checkout-form',
    'reward',
  ].join('|')})`,
);

const whenNull =
  (form: Form): Form =>
  (reply) =>
    reply.data === null && form(reply);

const sentenceIn =
  (name: string): Form =>
  (reply) => {
    if (!isRecord(reply.data)) return;
    const { message, ...others } = reply.data;
    reply.data = { ...others, [name]: message };
  };

const refusedWith =
  (status: number): Form =>
  (reply) =>
    reply.status === 400 && (reply.status = status);

const withEnvelope =
  (members: UnknownRecord): Form =>
  ({ envelope }) =>
    envelope && Object.assign(envelope, members);

export const everyReply: readonly Choice[] = [
  ...answersTo(
    ANY,
    {
      'no-envelope': (reply) => (reply.envelope = null),
      'talking-envelope': withEnvelope({ success: true, status: 200, message: 'OK' }),
    },
    { 'null-204': whenNull(asNothing), 'null-empty-body': whenNull(asEmptyBody) },
  ),
  // A print template comes with its checksum.
  ...answersTo(/^\w+ (?!printing\/setups)/, {
    'more-members': throughout((record) => Object.assign(record, { modifiedBy: null, rowVersion: 3, links: [] })),
    'nulls-left-out': throughout((record) => {
      for (const [name, value] of Object.entries(record)) if (value === null) delete record[name];
    }),
  }),
  ...answersTo(LISTS, {
    'empty-list-204': whenEmpty(asNothing),
    'empty-list-empty-body': whenEmpty(asEmptyBody),
    'empty-list-null': whenEmpty(asNull),
  }),
  ...answersTo(UNREAD, {
    'unread-204': asNothing,
    'unread-true': (reply) => (reply.data = true),
    'unread-word': (reply) => (reply.text = 'Success'),
  }),

  ...refusalsOf(ANY, {
    'refused-in-detail': sentenceIn('detail'),
    'refused-in-title': sentenceIn('title'),
    'refused-in-error': sentenceIn('error'),
    'refused-in-data': (reply) => (reply.data = { success: false, data: reply.data }),
  }),
  // A sign-in, a PIN and a token of the state's are told from other failures by their status.
  ...refusalsOf(/^(POST|PUT|PATCH|DELETE) (?!authenticate|.*(identify-pin|production-setup))/, {
    'refused-409': refusedWith(409),
    'refused-422': refusedWith(422),
    'refused-500': refusedWith(500),
  }),
  ...refusalsOf(WRITES, {
    'refused-text': (reply) => {
      const { message, code } = isRecord(reply.data) ? reply.data : {};
      if (message && !code) reply.text = textOf(message);
    },
  }),
];
