import type { Dialog, DialogButton, Dialogs } from '../device.types';
import { createTurns } from '../turns';
import { DIALOG_STYLE } from './dialog-style';

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = Object.assign(document.createElement(tag), properties);
  created.append(...children);
  return created;
}

/** Enter does the main action, unless that destroys something: a scanner types Enter too. */
function indexToFocus(buttons: readonly DialogButton[]): number {
  const last = buttons.length - 1;
  if (buttons[last]?.style !== 'destructive') return last;
  const cancel = buttons.findIndex(({ style }) => style === 'cancel');
  return Math.max(cancel, 0);
}

function takeKeyboard(frame: HTMLElement, buttons: readonly HTMLButtonElement[], dismiss: () => void): void {
  let isEscapeDown = false;
  frame.addEventListener('keydown', (event) => {
    event.stopPropagation();
    // The key that opened the dialog, still held, must not answer it.
    if (event.repeat && event.key === 'Enter') event.preventDefault();
    if (event.key === 'Escape') {
      event.preventDefault();
      isEscapeDown = true;
    }
    if (event.key === 'Tab') {
      event.preventDefault();
      const current = buttons.findIndex((button) => button === document.activeElement);
      buttons.at(event.shiftKey ? Math.max(current, 0) - 1 : (current + 1) % buttons.length)?.focus();
    }
  });
  // On release, because a modal view underneath closes on the release and would get it otherwise.
  frame.addEventListener('keyup', (event) => {
    event.stopPropagation();
    if (event.key === 'Escape' && isEscapeDown) dismiss();
  });
}

function present<Answer extends string>(dialog: Dialog<Answer>, resolve: (answer: Answer) => void): void {
  const frame = element('dialog', { className: 'device-dialog', role: 'alertdialog' });
  function answerWith(answer: Answer): void {
    frame.close();
    frame.remove();
    resolve(answer);
  }
  function dismiss(): void {
    if (dialog.dismissAnswer !== undefined) answerWith(dialog.dismissAnswer);
  }

  const buttons = dialog.buttons.map(({ text, answer, style = 'default' }) =>
    element('button', { type: 'button', className: style, onclick: () => answerWith(answer) }, text),
  );
  const title = element('h2', { id: 'device-dialog-title' }, dialog.title);
  const message = element('p', { id: 'device-dialog-message', hidden: !dialog.message }, dialog.message ?? '');
  frame.setAttribute('aria-labelledby', title.id);
  frame.setAttribute('aria-describedby', message.id);
  frame.append(
    element('style', {}, DIALOG_STYLE),
    element('div', {}, title, message, element('div', { className: 'buttons' }, ...buttons)),
  );

  takeKeyboard(frame, buttons, dismiss);
  // The content fills the frame, so only the backdrop is hit directly. The second half of a double
  // tap on whatever opened the dialog lands there too, and is no answer.
  frame.addEventListener('click', (event) => {
    if (event.target === frame && event.detail < 2) dismiss();
  });
  // The browser may close a dialog by itself, at a phone's back gesture for one.
  frame.addEventListener('close', () => {
    dismiss();
    if (frame.isConnected) frame.showModal();
  });

  document.body.append(frame);
  // The browser's top layer: above every modal view, and all else is inert meanwhile.
  frame.showModal();
  buttons[indexToFocus(dialog.buttons)]?.focus();
}

const inTurn = createTurns();

export const dialogs: Dialogs = {
  show: (dialog) => inTurn(() => new Promise((resolve) => present(dialog, resolve))),
};
