import { setImmediate as nextTurn } from 'node:timers/promises';
import { testDevice } from '@brivel/device/testing';

export type ShownDialog = (typeof testDevice.dialogs)[number];

/** A button's text, or what happens while the dialog stands open and then the button's text. */
type Answer = string | (() => string | Promise<string>);

/** Waits for the work, and presses in each of its dialogs the button that `answerTo` names. */
export async function answeringEach<Result>(
  work: Promise<Result>,
  answerTo: (dialog: ShownDialog) => string | Promise<string>,
): Promise<Result> {
  const ended = work.then(
    () => true,
    () => true,
  );
  while (!(await Promise.race([ended, nextTurn(false)]))) {
    const [dialog] = testDevice.dialogs;
    if (dialog) dialog.press(await answerTo(dialog));
  }
  return work;
}

/** Waits for the work, answering its dialogs in order. One dialog more or fewer than answers is a failure. */
export async function answeringDialogs<Result>(work: Promise<Result>, ...answers: Answer[]): Promise<Result> {
  const result = await answeringEach(work, ({ title }) => {
    const answer = answers.shift();
    if (answer === undefined) throw new Error(`Nobody expected the dialog "${title}".`);
    return typeof answer === 'string' ? answer : answer();
  });
  if (answers.length > 0) throw new Error('An expected dialog was never shown.');
  return result;
}
