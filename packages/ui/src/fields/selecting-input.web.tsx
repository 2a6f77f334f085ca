import { TextInput, type TextInputProps } from 'react-native';
import type { Ref } from 'react';

interface SelectingInputProps extends TextInputProps {
  readonly ref?: Ref<TextInput>;
}

/**
 * After a tap the browser still puts the cursor there, so the text is selected a moment later. A key that comes before
 * replaces the text too: selected after it, it would be overwritten by the next.
 */
function selectAll(field: HTMLInputElement | HTMLTextAreaElement): void {
  function select(): void {
    clearTimeout(timer);
    field.removeEventListener('keydown', select);
    if (document.activeElement === field) field.select();
  }
  const timer = setTimeout(select);
  field.addEventListener('keydown', select);
}

/** A `TextInput` that loses no key to `selectTextOnFocus`. */
export function SelectingInput({ selectTextOnFocus, onFocus, ...input }: SelectingInputProps) {
  return (
    <TextInput
      {...input}
      onFocus={(event) => {
        const field: unknown = event.target;
        const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
        if (selectTextOnFocus && isField) selectAll(field);
        onFocus?.(event);
      }}
    />
  );
}

/** The field of a mounted `SelectingInput`, which is the browser's own here. */
export function selectWhole(input: unknown, _text: string): void {
  if (input instanceof HTMLInputElement) input.select();
}
