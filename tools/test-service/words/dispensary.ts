import { asRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { answersTo, type Choice, type Form } from './form';
import {
  asNothing,
  asNull,
  type Change,
  each,
  inSeconds,
  inside,
  moved,
  numberAsText,
  only,
  refuse,
  throughout,
  turned,
  without,
} from './records';

const CANNABIS = ['productCannabisModel'];
const CANNABIS_CALLS = /^(GET|POST) (product|order|kds|category)/;
const STATE = 'cannabis-compliance';

const numbersAsText: Change = (record) => turned(Object.keys(record), numberAsText)(record);
const asDay = (time: unknown) => (typeof time === 'number' ? new Date(time).toISOString().slice(0, 10) : time);

const untried =
  (form: Form): Form =>
  (reply) =>
    asRecord(reply.data).status === 'NOT_STARTED' && form(reply);

const guestInfo = (change: Change): Form => each(inside(['userOtherInfoModel'], change));

/** The unit that says milliseconds goes with them. */
function bornInSeconds(guest: UnknownRecord): void {
  turned(['dateOfBirth'], inSeconds)(guest);
  delete guest.dateOfBirthUnit;
}

export const dispensary: readonly Choice[] = [
  ...answersTo(
    CANNABIS_CALLS,
    { 'cannabis-amounts-text': throughout(inside(CANNABIS, numbersAsText)) },
    { 'profile-amounts-text': throughout(inside(['complianceProfile'], numbersAsText)) },
    { barcode_id: throughout(inside(CANNABIS, moved('barcodeId', 'barcode_id'))) },
    { productCannabis: throughout(moved('productCannabisModel', 'productCannabis')) },
  ),

  ...answersTo(
    new RegExp(`^GET ${STATE}/inventory`),
    { 'stock-texts': throughout(numbersAsText) },
    { 'stock-no-products': throughout(without('productId', 'setupStatus')) },
    { 'stock-no-barcodes': throughout((record) => 'barCode' in record && (record.barCode = null)) },
  ),
  ...answersTo(/capabilities$/, {
    'active-provider-alone': each((record) => {
      delete record.effectiveProvider;
      turned(['activeProvider'], (provider) => ` ${textOf(provider).toLowerCase()} `)(record);
    }),
  }),
  ...answersTo(
    /purchase-limit-quotes$/,
    { 'quote-no-violations': each((quote) => quote.status === 'ALLOWED' && (quote.violations = null)) },
    { 'quote-short': each((quote) => (quote.expiresAt = Date.now() + 4000)) },
  ),
  ...answersTo(/medical-verifications$/, { 'patient-of-rld': each((patient) => (patient.provider = 'RLD')) }),
  ...answersTo(/orders\/\d+\/(dispense|status|compensate-payment-failure|gap-fallback)$/, {
    'dispense-few': each(only('orderId', 'status', 'captureMode', 'retailDispenseTicketId')),
  }),
  ...answersTo(/orders\/\d+\/status$/, {
    'untried-404': untried(refuse(404, 'No compliance record.')),
    'untried-204': untried(asNothing),
    'untried-null': untried(asNull),
    'untried-no-status': untried((reply) => (reply.data = {})),
  }),

  // Guests
  ...answersTo(
    /^GET user\/(customer\/|mobileNumber|\d+)/,
    { 'guest-born-in-seconds': each(bornInSeconds) },
    {
      'guest-card-in-seconds': guestInfo(turned(['mmjStateIDExpDate'], inSeconds)),
      'guest-card-day': guestInfo(turned(['mmjStateIDExpDate'], asDay)),
    },
  ),
  ...answersTo(/^POST user\/(customer|create)$/, {
    'new-guest-id': (reply) => (reply.data = asRecord(reply.data).id),
  }),

  // Sold offline
  ...answersTo(
    /native-offline-grants$/,
    { 'grant-few': each(only('grantId', 'authorizationToken', 'expiresAt', 'offlineCardFeePolicy')) },
    { 'grant-currency-lower': each(turned(['currencyCode'], (code) => textOf(code).toLowerCase())) },
  ),
];
