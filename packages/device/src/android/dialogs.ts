import { Alert, AppState } from 'react-native';
import type { Dialog, Dialogs } from '../device.types';
import { createTurns } from '../turns';

/**
 * Android shows no alert while the app is in the background, and says nothing of it; one that is up may go with its
 * window. So whenever the app returns, the question is put again.
 */
function ask<Answer extends string>({ title, message, buttons, dismissAnswer }: Dialog<Answer>): Promise<Answer> {
  return new Promise((resolve) => {
    const isInFront = () => AppState.currentState === 'active';
    const returns = AppState.addEventListener('change', (status) => {
      if (status === 'active') present();
    });
    let latest = 0;

    function present(): void {
      latest += 1;
      const own = latest;
      function answerWith(answer: Answer): void {
        if (own !== latest) return;
        returns.remove();
        resolve(answer);
      }
      function onDismiss(): void {
        if (own !== latest || !isInFront()) return;
        // The system may take away even an alert that can't be cancelled; the question then still stands.
        if (dismissAnswer === undefined) present();
        else answerWith(dismissAnswer);
      }

      const pressable = buttons.map(({ text, style, answer }) => ({ text, style, onPress: () => answerWith(answer) }));
      Alert.alert(title, message, pressable, { cancelable: dismissAnswer !== undefined, onDismiss });
    }

    if (isInFront()) present();
  });
}

// A second alert would replace the first, which would never be answered.
const inTurn = createTurns();

export const dialogs: Dialogs = { show: (dialog) => inTurn(() => ask(dialog)) };
