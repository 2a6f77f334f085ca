import { failure, heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import * as printing from '@brivel/printing';
import { NavigationContainer } from '@react-navigation/native';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { sees } from '../../../testing/controls';
import { PrintTemplateModeCard } from './print-template-mode-card';

const PATH = 'printing/preferences?storeId=3&stationId=4';

async function showCard() {
  const onEnabledChange = vi.fn<(enabled: boolean) => void>();
  render(<PrintTemplateModeCard onEnabledChange={onEnabledChange} />, { wrapper: NavigationContainer });
  await act(settle);
  return onEnabledChange;
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ stationId: 4 });
});

test('templates go off on the device before the service is asked, and a refusal keeps the confirmed mode', async () => {
  const turnOff = vi.spyOn(printing, 'disableNativePrintTemplateRuntime');
  const offWhenAsked: unknown[] = [];
  const service = scriptAppService({
    [`GET ${PATH}`]: { enabled: true, version: 7 },
    [`PUT ${PATH}`]: () => {
      offWhenAsked.push(...turnOff.mock.calls.flat());
      return failure(409, 'Changed elsewhere.');
    },
  });
  const onEnabledChange = await showCard();
  await userEvent.click(screen.getByRole('radio', { name: 'Keep existing printing' }));
  await act(settle);

  expect(offWhenAsked).toEqual(['LABEL', 'RECEIPT']);
  expect(service.requests.at(-1)?.body).toEqual({ enabled: false, expectedVersion: 7 });
  expect(screen.getByRole('alert').textContent).toContain('Changed elsewhere.');
  expect(onEnabledChange.mock.calls).toEqual([[false], [true]]);
});

test('without the service, a register that prints with templates still gets at them and at its old printing', async () => {
  scriptAppService({ [`GET ${PATH}`]: failure(403), [`PUT ${PATH}`]: failure(403) });
  vi.spyOn(printing, 'usesNativePrintTemplates').mockResolvedValue(true);
  const turnOff = vi.spyOn(printing, 'disableNativePrintTemplateRuntime');
  const onEnabledChange = await showCard();
  expect(onEnabledChange.mock.lastCall).toEqual([true]);
  await userEvent.click(screen.getByRole('radio', { name: 'Keep existing printing' }));
  await act(settle);
  expect(turnOff.mock.calls.flat()).toEqual(['LABEL', 'RECEIPT']);
});

test('an answer that is no preference leaves the device’s templates on', async () => {
  scriptAppService({ [`GET ${PATH}`]: 'Welcome to the guest network' });
  const turnOff = vi.spyOn(printing, 'disableNativePrintTemplateRuntime');
  await showCard();
  expect(turnOff).not.toHaveBeenCalled();
  expect(screen.getByRole('alert').textContent).toBe('The printing mode could not be read.');
});

test('the answer for the person before changes nothing, and a cashier gets no choice', async () => {
  const late = heldReply();
  const service = scriptAppService({ [`GET ${PATH}`]: late.reply });
  const turnOff = vi.spyOn(printing, 'disableNativePrintTemplateRuntime');
  await showCard();
  service.script[`GET ${PATH}`] = { enabled: true, version: 2 };
  act(() => void setActiveCashierSession({ cashierId: 9, cashierRole: 'CASHIER' }));
  await act(settle);
  await act(() => late.release({ enabled: false, version: 1 }));

  expect(turnOff).not.toHaveBeenCalled();
  expect([sees('Templates'), sees('A manager can change this setting.')]).toEqual([true, true]);
  expect(screen.queryByRole('radio')).toBeNull();
});
