import { failure, inTurn, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { ACTIVE_POLICY, serveBusiness } from '../../../testing/business-service';
import { PolicyAcceptanceGateScreen } from './policy-acceptance-gate-screen';

const ACCEPT = 'POST legal/policies/acceptance';
const bundle = { bundleVersion: 'v2', sections: [{ title: 'Terms', contentMarkdown: '**Be fair.**' }] };
const button = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Accept and Continue' });

async function switchAllOn(): Promise<void> {
  for (const row of screen.getAllByRole('switch')) {
    expect(button().disabled).toBe(true);
    await userEvent.click(row);
  }
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each([
  ['without disclosures', bundle, 2],
  ['with disclosures', { ...bundle, disclosures: [{ title: 'Cannabis', contentMarkdown: '21 and over.' }] }, 3],
])('a bundle %s needs every switch, and a refusal can be tried again', async (_, given, switches) => {
  const service = serveBusiness({ [ACCEPT]: inTurn(failure(400, 'Not now.'), {}) });
  const onAccepted = vi.fn();
  render(<PolicyAcceptanceGateScreen bundle={given} onAccepted={onAccepted} />);
  expect(screen.getAllByRole('switch')).toHaveLength(switches);
  await switchAllOn();

  await userEvent.click(button());
  expect((await screen.findByRole('alert')).textContent).toBe('Not now.');
  expect(onAccepted).not.toHaveBeenCalled();

  await userEvent.click(button());
  await act(settle);
  expect(service.bodiesOf(ACCEPT)[1]).toMatchObject({ bundleVersion: 'v2', acceptedDisclosures: true });
  expect(onAccepted).toHaveBeenCalledOnce();
});

test('a policy that changed while it was read is shown anew, and then accepted', async () => {
  const changed = { bundleVersion: 'v3', sections: [{ title: 'Terms', contentMarkdown: 'Be kind.' }] };
  const service = serveBusiness({
    [ACTIVE_POLICY]: changed,
    [ACCEPT]: inTurn(failure(409, 'The policy has changed. Review it again.'), {}),
  });
  const onAccepted = vi.fn();
  render(<PolicyAcceptanceGateScreen bundle={bundle} onAccepted={onAccepted} />);
  await switchAllOn();
  await userEvent.click(button());
  expect((await screen.findByRole('alert')).textContent).toBe('The policy has changed. Review it again.');
  screen.getByText('Be kind.');

  await switchAllOn();
  await userEvent.click(button());
  await act(settle);
  expect(service.bodiesOf(ACCEPT)).toMatchObject([{ bundleVersion: 'v2' }, { bundleVersion: 'v3' }]);
  expect(onAccepted).toHaveBeenCalledOnce();
});

test.each([
  ['may not accept the terms', bundle],
  ['could not read them', null],
])('who %s can leave the tablet to another', (_, given) => {
  render(<PolicyAcceptanceGateScreen bundle={given} onAccepted={vi.fn()} />);
  screen.getByRole('button', { name: 'Sign Out' });
});

test('terms that could not be read cannot be accepted', async () => {
  render(<PolicyAcceptanceGateScreen bundle={null} onAccepted={vi.fn()} />);
  await switchAllOn();
  expect(button().disabled).toBe(true);
});
