import { asRecord, isRecord, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import { answersTo, type Choice, type Form } from './form';
import { asNothing, asNull, type Change, each, moved, only, refuse, turned, unsaid, without } from './records';

const titleCased = (word: unknown) => textOf(word).charAt(0).toUpperCase() + textOf(word).slice(1).toLowerCase();
const lowerCased = (word: unknown) => textOf(word).toLowerCase();

/** The role stands in one member as a text and in another as a record. */
const withRole =
  (word: (role: unknown) => string): Change =>
  (user) => {
    const role = word(user.role);
    Object.assign(user, { role, userRole: { userRole: role } });
  };

/** Of a reply of the time clock: the session itself, or the status that holds it. */
const session = (change: Change): Form =>
  each((record) => {
    const open = 'clockInAt' in record ? record : record.activeSession;
    if (isRecord(open)) change(open);
  });

function withNulls(open: UnknownRecord): void {
  const breaks = recordsIn(open.breaks);
  Object.assign(open, { clockOutAt: open.clockOutAt ?? null, breaks: breaks.length > 0 ? breaks : null });
  for (const pause of breaks) Object.assign(pause, { plannedEndAt: null, reminderStatus: null });
}

/** The test service says "0" for a setting that was never stored. */
const whenUnset =
  (form: Form): Form =>
  (reply) =>
    asRecord(reply.data).value === '0' && form(reply);

const ready: (form: Form) => Form = (form) => (reply) => asRecord(reply.data).status === 'READY' && form(reply);

export const startOfDay: readonly Choice[] = [
  // Signing in
  ...answersTo(
    /^POST authenticate/,
    { jwttoken: each(moved('token', 'jwttoken')) },
    { 'sign-in-roles': each(moved('userRole', 'roles', (role) => [' ', role])) },
  ),
  ...answersTo(/^GET tenant\/username/, { 'tenant-text': (reply) => (reply.text = textOf(reply.data)) }),
  ...answersTo(/^POST tenant\/verifyOTP/, { 'sign-up-no-receipt': ready(asNothing) }),

  // People
  ...answersTo(
    /^(GET user\/(profile|cashier|employee)|POST workforce\/time-clock\/identify-pin)/,
    { 'role-lower': each(withRole(lowerCased)), 'role-title': each(withRole(titleCased)) },
    {
      'role-alone': each(without('userRole')),
      'role-in-userRole': each(moved('role', 'userRole')),
      'role-in-record': each(without('role')),
    },
  ),
  ...answersTo(/^GET user\/profile/, {
    'profile-few': each(only('id', 'firstName', 'role', 'userRole')),
    'profile-no-id': each(without('id')),
  }),
  ...answersTo(/^GET user\/(cashier|employee)/, {
    'staff-employeeName': each((user) => {
      user.employeeName = `${textOf(user.firstName)} ${textOf(user.lastName)}`;
      without('firstName', 'lastName')(user);
    }),
  }),
  ...answersTo(/^POST workforce\/time-clock\/identify-pin/, {
    'identified-few': each(
      only(
        'id',
        'firstName',
        'lastName',
        'role',
        'userRole',
        'requiresPinChange',
        'pinChangeAuthorizationRequired',
        'sharedPinRecoveryPolicy',
      ),
    ),
  }),

  // The steps before the register
  ...answersTo(/^GET user\/owner-setup/, { 'owner-setup-few': each(only('required', 'canComplete', 'userId')) }),
  ...answersTo(/^GET tenant-access/, {
    'access-empty': (reply) => asRecord(reply.data).onboardingComplete && each(only())(reply),
  }),
  ...answersTo(/acceptance-status/, { 'acceptance-few': each(only('accepted', 'currentBundleVersion')) }),
  ...answersTo(
    /^GET store$/,
    { 'stores-few': each(only('id', 'storeName', 'active', 'menuId')) },
    { 'stores-no-active': each(unsaid({ active: true })) },
    { 'store-id-text': each(turned(['id'], textOf)) },
    {
      'stores-closed-first': (reply) => {
        const [store] = recordsIn(reply.data);
        if (store) reply.data = [{ ...store, id: 77, storeName: 'Closed', active: false }, ...recordsIn(reply.data)];
      },
    },
  ),
  ...answersTo(
    /^GET account-settings/,
    {
      'business-type-blanks': each(turned(['businessType'], (type) => ` ${lowerCased(type)} `)),
      'business-type-title': each(turned(['businessType'], titleCased)),
      'business-type-lower': each(turned(['businessType'], lowerCased)),
    },
    { 'account-few': each(only('businessType', 'restaurantName')), 'account-null': asNull },
  ),
  ...answersTo(/^GET cannabis-settings/, {
    'licence-number': each(turned(['value'], (value) => Number(value) || value)),
  }),

  // Station and drawer
  ...answersTo(/^GET station\/store/, {
    'stations-no-drawer': each(without('drawerId', 'drawerName', 'drawerStatus')),
  }),
  ...answersTo(
    /^GET cash-drawer/,
    { 'drawer-lower': each(turned(['status'], lowerCased)) },
    { 'drawer-null-store': each((drawer) => (drawer.storeId = null)) },
  ),
  ...answersTo(/^GET cash-drawer\/\d+$/, { 'drawer-few': each(only('id', 'name', 'status')) }),
  ...answersTo(/^POST (store|station|cash-drawer)$/, {
    'created-id': (reply) => (reply.data = asRecord(reply.data).id),
    'created-in-data': (reply) => (reply.data = { data: reply.data }),
    'created-nothing': (reply) => reply.call !== 'POST store' && asNothing(reply),
  }),

  // Policy and time clock
  ...answersTo(/^GET pos\/policy/, {
    'pos-policy-few': each((policy) => {
      const switchedOn = Object.entries(asRecord(policy.features)).filter(([, isOn]) => isOn);
      policy.features = Object.fromEntries(switchedOn);
      only('security', ...(switchedOn.length > 0 ? ['features'] : []))(policy);
    }),
  }),
  ...answersTo(/^GET (workforce\/feature|configuration\/getByParameter\/employeeManagementEnabled)/, {
    'feature-in-setting': (reply) =>
      reply.call.includes('workforce')
        ? refuse(404, 'Not found')(reply)
        : void (reply.data = { parameter: 'employeeManagementEnabled', value: ' TRUE ' }),
    'feature-nowhere': refuse(404, 'Not found'),
  }),
  ...answersTo(
    /^(GET workforce\/time-clock\/status|POST workforce\/time-clock\/(clock|breaks))/,
    { 'clocked-out-null': each((status) => 'clockInAt' in status || (status.activeSession ??= null)) },
    { 'session-nulls': session(withNulls) },
    { 'needs-review': session((open) => open.status === 'CLOSED' && (open.status = 'NEEDS_REVIEW')) },
  ),
  ...answersTo(/^GET workforce\/time-clock\/status/, { 'clock-status-few': each(only('activeSession')) }),
  ...answersTo(/employee-closeout/, {
    'closeout-few': each(without('employeeReceipt', 'employeeTotals', 'cashDeposit', 'tenderTotals')),
  }),
  ...answersTo(/^GET reports\/cash/, {
    'session-cash-value': (reply) => (reply.data = { value: textOf(reply.data) }),
    'session-cash-text': (reply) => (reply.data = textOf(reply.data)),
  }),

  // Settings
  ...answersTo(/^GET configuration\/getByParameter\/(Tax|Excise)/, {
    'rate-number': each(turned(['value'], Number)),
    'rate-percent': each(turned(['value'], (value) => `${textOf(value)} %`)),
    'rate-fraction': each(turned(['value'], (value) => Number(value) / 100)),
    'rate-in-rate': each(moved('value', 'rate', (value) => Number(value) / 100)),
    'rate-none': whenUnset(each((setting) => (setting.value = 'none'))),
  }),
  ...answersTo(/^GET configuration\/getByParameter\/Tax/, { 'tax-in-taxValue': each(moved('value', 'taxValue')) }),
  ...answersTo(
    /^GET configuration\/getByParameter\/(?!Tax|Excise|employeeManagement|debitReader)/,
    {
      'setting-404': whenUnset(refuse(404, 'Not found')),
      'setting-204': whenUnset(asNothing),
      'setting-null': whenUnset(asNull),
    },
    {
      'setting-booleans': each(turned(['value'], (value) => (value === '0' || value === '1' ? value === '1' : value))),
      'setting-words': each(turned(['value'], (value) => ({ '0': 'False', '1': 'Yes' })[textOf(value)] ?? value)),
    },
  ),
  ...answersTo(/^GET scale/, {
    'scale-null': (reply) => !asRecord(reply.data).configured && asNull(reply),
  }),
];
