import { parseJson } from '@brivel/core/values';

const REDACTED = '[REDACTED]';
const MAX_DECODING_PASSES = 12;

const SECRET_WORDS = [
  'request[-_]?secret',
  'access[-_]?token',
  'refresh[-_]?token',
  'id[-_]?token',
  'client[-_]?secret',
  'code[-_]?verifier',
  'password',
  'authorization',
  'api[-_]?key',
  'cookie',
  'token',
].join('|');
const VALUE = String.raw`[^\s&#"'<>\\,;)]*`;
const QUOTING = String.raw`[\\"'\s]*`;

const SECRET_KEY = new RegExp(`^(?:${SECRET_WORDS})$`, 'i');
const BEARER_TOKEN = /Bearer\s+[A-Za-z0-9._~+/=-]+/gi;
const SECRET_PAIR = new RegExp(String.raw`(\b(?:${SECRET_WORDS})\b${QUOTING}[:=]${QUOTING})${VALUE}`, 'gi');
const AUTHORISATION_CODE = new RegExp(`([?&#](?:code|state)=)${VALUE}`, 'gi');

function decodeEscapes(run: string): string {
  try {
    return decodeURIComponent(run);
  } catch {
    // One broken byte must not hide the secret that stands beside it.
    return run.replace(/%(..)/g, (_, hex: string) => String.fromCharCode(Number.parseInt(hex, 16)));
  }
}

function decodeOnce(text: string): string {
  return text.replace(/(?:%[0-9a-f]{2})+/gi, decodeEscapes);
}

/** Null when the text is still encoded after the last pass. */
function decodeFully(text: string): string | null {
  let current = text;
  for (let pass = 0; pass <= MAX_DECODING_PASSES; pass += 1) {
    const decoded = decodeOnce(current);
    if (decoded === current) return current;
    current = decoded;
  }
  return null;
}

/** Masks bearer tokens, secret key-value pairs and authorisation codes. A harmless text comes back as it was. */
export function redactDiagnosticText(text: string): string {
  const decoded = decodeFully(text);
  if (decoded === null) return '[REDACTED ENCODED DIAGNOSTIC]';
  const masked = decoded
    .replace(BEARER_TOKEN, `Bearer ${REDACTED}`)
    .replace(SECRET_PAIR, `$1${REDACTED}`)
    .replace(AUTHORISATION_CODE, `$1${REDACTED}`);
  return masked === decoded ? text : masked;
}

/** A JSON copy without what would let someone act as the user. Throws on a value that contains itself. */
export function redactDiagnosticPayload(payload: unknown): unknown {
  const json = JSON.stringify(payload, (key, value: unknown) => {
    if (SECRET_KEY.test(decodeOnce(key))) return REDACTED;
    return typeof value === 'string' ? redactDiagnosticText(value) : value;
  });
  return parseJson(json);
}
