import type { CardReader } from '@brivel/device';
import type { Socket } from 'node:net';
import { chosenForms, type Words, wordsFrom } from '../../test-service';
import { cardAnswer, cardChoices, wordReader } from './card-words';
import { createScaleVoice, scaleChoices } from './scale-words';

const STATUS = [0x14, 0, 0, 0x0f];

/** What a printer says as soon as it is connected, though nobody has asked it. */
const PRINTERS: Readonly<Record<string, (socket: Socket) => void>> = {
  'counter-printer-greets': (socket) => socket.write(Uint8Array.of(0x16)),
  'counter-printer-status': (socket) => socket.write(Uint8Array.from(STATUS)),
  'counter-printer-status-bytes': (socket) =>
    STATUS.forEach((byte, at) => setTimeout(() => socket.writable && socket.write(Uint8Array.of(byte)), 3 * at)),
};

const CHOICES = [...scaleChoices, PRINTERS, ...cardChoices];
const OTHERS_FORMS = /^(?!counter-)/;

export type CounterWords = ReturnType<typeof createCounterWords>;

/** Other words of the shop's hardware. By default those of the environment's WORDS, as the test service's. */
export function createCounterWords(words: Words | null = wordsFrom(process.env.WORDS)) {
  const names = words === null ? [] : chosenForms(words, CHOICES, OTHERS_FORMS);
  return {
    names,
    sayWeight: createScaleVoice(names),
    greetFromPrinter(socket: Socket): void {
      for (const name of names) PRINTERS[name]?.(socket);
    },
    cardAnswer: (call: string, answer: object) => cardAnswer(call, answer, names),
    /** For a played reader without the counter. */
    wordReader: <Reader extends CardReader>(reader: Reader) => wordReader(reader, names),
  };
}
