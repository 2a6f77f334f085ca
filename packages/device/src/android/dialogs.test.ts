import { expect, test, vi } from 'vitest';
import { dialogs } from './dialogs';

interface Shown {
  readonly title: string;
  readonly buttons: readonly { readonly text: string; onPress(): void }[];
  readonly onDismiss: () => void;
}

// React Native's alerts, with what Android does to them: none comes up without a window, and a new one takes the
// place of the last.
const phone = vi.hoisted(() => {
  const watchers = new Set<(status: string) => void>();
  const phone = {
    currentState: 'active',
    shown: null as Shown | null,
    addEventListener(_name: 'change', watcher: (status: string) => void) {
      watchers.add(watcher);
      return { remove: () => watchers.delete(watcher) };
    },
    alert(title: string, _message: string, buttons: Shown['buttons'], { onDismiss }: Shown) {
      if (phone.currentState !== 'active') return;
      const last = phone.shown;
      phone.shown = { title, buttons, onDismiss };
      last?.onDismiss();
    },
    move(status: 'active' | 'background') {
      phone.currentState = status;
      for (const watcher of [...watchers]) watcher(status);
    },
    takeAway() {
      const last = phone.shown;
      phone.shown = null;
      last?.onDismiss();
    },
    press(text: string) {
      const last = phone.shown;
      phone.shown = null;
      last?.buttons.find((button) => button.text === text)?.onPress();
    },
  };
  return phone;
});
vi.mock('react-native', () => ({ Alert: phone, AppState: phone }));

const ask = (title: string) =>
  dialogs.show({ title, buttons: [{ text: 'Yes', answer: 'yes' }], dismissAnswer: 'dismissed' });
const untilShown = (title: string) => vi.waitFor(() => expect(phone.shown?.title).toBe(title));

test('a question asked while the app is away comes up with its return, and holds up no later one', async () => {
  phone.move('background');
  const answers = [ask('Refund?'), ask('Delete?')];
  await Promise.resolve();
  phone.move('active');
  await untilShown('Refund?');
  phone.press('Yes');
  await untilShown('Delete?');
  phone.takeAway();
  expect(await Promise.all(answers)).toEqual(['yes', 'dismissed']);
});

test('one that the system took away with its window was not answered, and stands again', async () => {
  const answer = ask('Refund?');
  await untilShown('Refund?');
  phone.move('background');
  phone.takeAway();
  phone.move('active');
  await untilShown('Refund?');
  // Nor is it answered when the app returns to find it still up.
  phone.move('background');
  phone.move('active');
  phone.press('Yes');
  expect(await answer).toBe('yes');
});
