import { expect, test } from 'vitest';
import { describeAccount } from './identity';

test.each([
  ['   ', 'empty', false, ''],
  [' 5055550100 ', 'mobile', true, '15055550100'],
  ['15055550100', 'mobile', false, '115055550100'],
  ['505555010', 'mobile', false, '1505555010'],
  ['+15055550100', 'email', false, '+15055550100'],
  ['505-555-0100', 'email', false, '505-555-0100'],
  ['a@b.c', 'email', false, 'a@b.c'],
  [' Ana@mail.sol.test ', 'email', true, 'Ana@mail.sol.test'],
  ['ana@.test', 'email', false, 'ana@.test'],
  ['ana@test.', 'email', false, 'ana@test.'],
])('"%s" is %s, valid: %s', (account, type, isValid, identifier) => {
  expect(describeAccount(account)).toMatchObject({ type, isValid, identifier });
});
