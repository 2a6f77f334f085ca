/*
 * Turns a failed response into an ApiHttpError with a message that can be shown. createHttpError
 * reads the body within a time limit, parses it, and derives from it both the message and the
 * number of seconds to wait before a retry. It consumes the body, so the response can't be read
 * again afterwards.
 */
import { asRecord, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { waitAtMost } from './deadline';

export interface ApiHttpErrorFields {
  readonly method: string;
  /** The service path as the caller gave it. */
  readonly path: string;
  readonly status: number;
  readonly statusText?: string;
  readonly responseBody?: string;
  readonly responseJson?: unknown;
  readonly retryAfterSeconds?: number;
  readonly message?: string;
}

const LONGEST_BODY_MS = 10_000;
/**
 * A message of exactly 300 characters still passes; a longer one is replaced, not cut.
 */
const MAX_MESSAGE_LENGTH = 300;
/**
 * In order of preference: the first field with text wins.
 */
const MESSAGE_FIELDS = ['message', 'detail', 'title', 'error'];
/** Of a stack trace, or of a gateway's page. */
const UNFIT_SIGNS = ['\n', '\tat ', '"stackTrace"', '"exception"', '</'];

function statusLine(status: number, statusText: string): string {
  return `${status} ${statusText}`.trim() || 'Request failed.';
}

/** The service answered with a status of 400 or more. The message is fit to show to the user. */
export class ApiHttpError extends Error {
  override readonly name = 'ApiHttpError';
  readonly method: string;
  readonly path: string;
  readonly status: number;
  readonly statusText: string;
  readonly responseBody: string;
  readonly responseJson: unknown;
  readonly retryAfterSeconds: number | undefined;

  constructor(fields: ApiHttpErrorFields) {
    // `||` and not `??`, so that an empty message also falls back to the status line, such as "503
    // Service Unavailable".
    super(fields.message || statusLine(fields.status, fields.statusText ?? ''));
    this.method = fields.method;
    this.path = fields.path;
    this.status = fields.status;
    this.statusText = fields.statusText ?? '';
    this.responseBody = fields.responseBody ?? '';
    this.responseJson = fields.responseJson;
    this.retryAfterSeconds = fields.retryAfterSeconds;
  }

  /** The same failure in other words. */
  withMessage(message: string): ApiHttpError {
    // The fields are listed by hand: one added to the class must be added here too, or the copy
    // loses it.
    const { method, path, status, statusText, responseBody, responseJson, retryAfterSeconds } = this;
    const fields = { method, path, status, statusText, responseBody, responseJson, retryAfterSeconds };
    return new ApiHttpError({ ...fields, message });
  }
}

/**
 * True when the status is any of those listed. Other kinds of error give false, as does an empty
 * list.
 */
export function hasHttpStatus(error: unknown, ...statuses: readonly number[]): error is ApiHttpError {
  return error instanceof ApiHttpError && statuses.includes(error.status);
}

/** The service's own sentence, unless it is too long or no sentence: then the status line. */
function extractHttpErrorMessage(json: unknown, bodyText: string, status: number, statusText: string): string {
  const body = asRecord(json);
  // Fields inside `data` come before those around it: {"data": {"detail": "Drawer is closed"},
  // "message": "Failed"} gives "Drawer is closed".
  const sources = isRecord(body.data) ? [body.data, body] : [body];
  const candidates = [...sources.flatMap((source) => MESSAGE_FIELDS.map((field) => source[field])), bodyText];
  // Only the first text found is considered. If it proves unfit below, the status line is used and
  // later candidates are not tried.
  const message = candidates.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean);

  const fitToShow =
    message && message.length <= MAX_MESSAGE_LENGTH && !UNFIT_SIGNS.some((sign) => message.includes(sign));
  return fitToShow ? message : statusLine(status, statusText);
}

/**
 * Rounds up, so that nobody retries too early: "2.1" becomes 3. Negative numbers and text that is
 * no number give undefined.
 */
function wholeSeconds(value: unknown): number | undefined {
  const seconds = Number(value);
  return Number.isFinite(seconds) && seconds >= 0 ? Math.ceil(seconds) : undefined;
}

/**
 * A date that has already passed gives 0, not a negative wait.
 */
function secondsUntil(date: string): number | undefined {
  const time = Date.parse(date);
  return Number.isNaN(time) ? undefined : Math.max(0, Math.ceil((time - device.clock.now()) / 1000));
}

/**
 * The header may hold seconds or a date, and is tried as seconds first. The body's own field
 * counts only when the header yields nothing.
 */
function readRetryAfterSeconds(response: Response, json: unknown): number | undefined {
  const header = response.headers.get('Retry-After')?.trim();
  const fromHeader = header ? (wholeSeconds(header) ?? secondsUntil(header)) : undefined;
  return fromHeader ?? wholeSeconds(asRecord(json).retryAfterSeconds);
}

export async function createHttpError(
  method: string,
  path: string,
  response: Response,
  message?: string,
): Promise<ApiHttpError> {
  const { status, statusText } = response;
  // The status is the failure to report, also when its body can't be read or stops halfway.
  const responseBody = await waitAtMost(LONGEST_BODY_MS, response.text()).catch(() => '');
  const responseJson = parseJson(responseBody);
  return new ApiHttpError({
    method,
    path,
    status,
    statusText,
    responseBody,
    responseJson,
    retryAfterSeconds: readRetryAfterSeconds(response, responseJson),
    message: message ?? extractHttpErrorMessage(responseJson, responseBody, status, statusText),
  });
}
