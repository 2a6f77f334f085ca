import { expect, test } from 'vitest';
import { isAmbiguousWorkforcePinError } from './ambiguous-pin';
import { ApiHttpError, type ApiHttpErrorFields } from './http-error';

const refusal = {
  method: 'post',
  path: 'workforce/time-clock/identify-pin',
  status: 409,
  responseJson: { error: { errorCode: ' pin_ambiguous ' } },
};

test.each<[Partial<ApiHttpErrorFields>, boolean]>([
  [{}, true],
  [{ path: '/app/v2/workforce/time-clock/identify-pin?x=1', status: 422 }, true],
  [{ responseJson: undefined, responseBody: '{"data":{"code":"PIN_NOT_UNIQUE"}}' }, true],
  [{ responseJson: undefined, responseBody: 'AMBIGUOUS' }, false],
  [{ responseJson: { code: 'WRONG_PIN' } }, false],
  [{ status: 401 }, false],
  [{ method: 'GET' }, false],
  [{ path: 'workforce/time-clock/identify-pins' }, false],
])('a refusal with %j: %s', (fields, ambiguous) => {
  expect(isAmbiguousWorkforcePinError(new ApiHttpError({ ...refusal, ...fields }))).toBe(ambiguous);
});
