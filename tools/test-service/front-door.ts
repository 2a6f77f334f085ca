import { randomUUID } from 'node:crypto';
import type { TenantSignupReceipt, TenantSignupStatus } from '@brivel/api';
import { textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import { answerByRoutes, route, type Route } from '@brivel/demo';
import { TEST_CODE } from './accounts';
import { type Business, newBusiness, type StaffMember } from './business';
import { Refusal } from './refusal';

export interface Session {
  readonly token: string;
  readonly business: Business;
  readonly user: StaffMember;
}

export interface VisitorRequest {
  /** Without its query. */
  readonly path: string;
  readonly method: string;
  readonly tenant: string;
  readonly body: UnknownRecord;
}

interface Signup {
  readonly email: string;
  readonly password: string;
  readonly statusToken: string;
  status: TenantSignupStatus;
}

const TOKEN_LIFETIME_SECONDS = 30 * 86_400;

const identityOf = (username: unknown): string => trimmedText(username).toLowerCase();

const isKnownAs = (user: StaffMember, identity: string): boolean =>
  identity === identityOf(user.emailId) || (user.mobileNumber !== null && identity === `1${user.mobileNumber}`);

const tenantForSignup = (email: string): string => email.replace(/[^a-z0-9]+/g, '_');

/** The app reads a token's claims. The service itself only believes the tokens that it has in its list. */
function newToken(business: Business, user: StaffMember): string {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  const exp = Math.floor(Date.now() / 1000) + TOKEN_LIFETIME_SECONDS;
  return [part({ typ: 'JWT' }), part({ sub: user.emailId, aud: business.tenant, exp }), randomUUID()].join('.');
}

/** All that can be asked without a token: look-up, codes, sign-in and sign-up. It also keeps the sessions. */
export function createFrontDoor(businesses: Business[]) {
  const sessions = new Map<string, Session>();
  const awaitingCode = new Set<string>();
  const signups: Signup[] = [];

  function findAccount(identity: string): Omit<Session, 'token'> | undefined {
    for (const business of businesses) {
      const user = business.staff.find((member) => isKnownAs(member, identity));
      if (user) return { business, user };
    }
    return undefined;
  }

  /** Sign-up starts with this look-up too, so an unknown e-mail gets the tenant that it would have. */
  function resolveTenant(identity: string): string | null {
    const maySignUp = identity.includes('@') && !identity.endsWith('@nowhere.test');
    return findAccount(identity)?.business.tenant ?? (maySignUp ? tenantForSignup(identity) : null);
  }

  function sendCode(identity: string) {
    if (resolveTenant(identity) === null) throw new Refusal(404, 'No account was found.');
    awaitingCode.add(identity);
    return { sent: true };
  }

  const spendCode = (identity: string, code: unknown): boolean => code === TEST_CODE && awaitingCode.delete(identity);

  function userSigningIn({ staff }: Business, body: UnknownRecord): StaffMember | undefined {
    if (typeof body.pin === 'string') return staff.find(({ pin }) => pin === body.pin);
    const identity = identityOf(body.userName);
    const user = staff.find((member) => isKnownAs(member, identity));
    if (!user) return undefined;
    const proven = body.asOTP ? spendCode(identity, body.password) : body.password === user.password;
    return proven ? user : undefined;
  }

  function authenticate({ tenant, body }: VisitorRequest) {
    const business = businesses.find((candidate) => candidate.tenant === tenant);
    const user = business && userSigningIn(business, body);
    if (!business || !user) throw new Refusal(401, 'These sign-in details are not right.');
    const token = newToken(business, user);
    sessions.set(token, { token, business, user });
    return { token, username: user.emailId, userRole: user.role, roles: [user.role] };
  }

  function receiptOf({ email, status, statusToken }: Signup): TenantSignupReceipt {
    return { status, statusToken, domainName: status === 'READY' ? tenantForSignup(email) : null };
  }

  function decide(signup: Signup, status: TenantSignupStatus): void {
    const { email, password } = signup;
    signup.status = status;
    if (status === 'READY' && !findAccount(email))
      businesses.push(newBusiness(tenantForSignup(email), email, password));
  }

  function verifySignup({ body }: VisitorRequest): TenantSignupReceipt {
    const email = identityOf(body.username);
    const password = textOf(body.password);
    if (password.length < 8) throw new Refusal(400, 'Password must be at least 8 characters.');
    if (!spendCode(email, body.otp)) throw new Refusal(400, 'This code is wrong or has been used.');

    const known = findAccount(email);
    if (known) {
      known.user.password = password;
      return { status: 'READY', domainName: known.business.tenant };
    }
    const signup: Signup = { email, password, statusToken: randomUUID(), status: 'PENDING_APPROVAL' };
    signups.unshift(signup);
    if (!email.endsWith('@approval.test')) decide(signup, 'READY');
    return receiptOf(signup);
  }

  function requireSignup(matches: (signup: Signup) => boolean): Signup {
    const signup = signups.find(matches);
    if (!signup) throw new Refusal(404, 'No such sign-up was found.');
    return signup;
  }

  const routes: readonly Route<VisitorRequest>[] = [
    route('GET', 'tenant/username/{text}', (_, name) => resolveTenant(identityOf(decodeURIComponent(name)))),
    route('GET', 'user/generateOTP/username/{text}', (_, name) => sendCode(identityOf(decodeURIComponent(name)))),
    route('POST', 'authenticate', authenticate),
    route('POST', 'tenant/signup/otp(/resend)?', ({ body }) => sendCode(identityOf(body.emailId))),
    route('POST', 'tenant/verifyOTP', verifySignup),
    route('POST', 'tenant/signup/status', ({ body }) =>
      receiptOf(requireSignup(({ statusToken }) => statusToken === body.statusToken)),
    ),
  ];

  return {
    /** Undefined for a request that needs a session. */
    answer: (request: VisitorRequest): unknown => answerByRoutes(routes, request),

    requireSession(authorization: string | undefined, tenant: string): Session {
      const session = sessions.get(/^Bearer (.+)$/.exec(authorization ?? '')?.[1] ?? '');
      if (session?.business.tenant !== tenant) throw new Refusal(401, 'Sign in first.');
      return session;
    },
    endSession: ({ token }: Session): void => void sessions.delete(token),
    expireSessions: (): void => sessions.clear(),

    decideSignup(email: string, status: TenantSignupStatus): void {
      decide(
        requireSignup((signup) => signup.email === identityOf(email)),
        status,
      );
    },
  };
}
