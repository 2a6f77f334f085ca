import { isFiniteNumber } from '@brivel/core/values';
import type { CounterDevices } from '../devices';
import type { Paper, Run } from '../paper';
import type { LabelPrinter, PaperPrinter } from '../printers';
import type { PowerSwitch } from '../switched-server';

export interface Control {
  /** The member of the device's state that it shows. */
  readonly name: string;
  readonly label: string;
  /** Each value with its words. Without them it is a number. */
  readonly choices?: readonly (readonly [value: unknown, words: string])[];
  /** Fails for a value that it doesn't offer. */
  readonly set: (value: unknown) => unknown;
}

/** One device on the page. */
export interface Panel {
  readonly id: string;
  readonly title: string;
  readonly address: string;
  readonly controls: readonly Control[];
  readonly state: () => object;
  /** What came out of it, as HTML. */
  readonly output: () => string;
}

const SHOWN = 20;

export const escaped = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

function choice<const Value>(
  name: string,
  label: string,
  choices: readonly (readonly [Value, string])[],
  apply: (value: Value) => unknown,
): Control {
  function set(value: unknown) {
    const chosen = choices.find(([offered]) => offered === value);
    if (!chosen) throw new Error(`${label} has no such choice.`);
    return apply(chosen[0]);
  }
  return { name, label, choices, set };
}

const POWER = [
  [true, 'On'],
  [false, 'Off'],
] as const;
const SPEEDS = [
  [0, 'At once'],
  [4000, 'Slow'],
] as const;
const LINKS = [
  ['none', 'Sound'],
  ['cut', 'Cut'],
] as const;

function common(device: PowerSwitch & { set(change: { delayMs?: number; fault?: 'none' | 'cut' }): void }) {
  return {
    power: choice('isOn', 'Power', POWER, (isOn) => (isOn ? device.switchOn() : device.switchOff())),
    speed: choice('delayMs', 'Speed', SPEEDS, (delayMs) => device.set({ delayMs })),
    link: choice('fault', 'Link', LINKS, (fault) => device.set({ fault })),
  };
}

function newestFirst<Item>(items: readonly Item[], show: (item: Item, index: number) => string, none: string): string {
  const first = Math.max(0, items.length - SHOWN);
  const shown = items.slice(first).map((item, index) => show(item, first + index));
  return shown.toReversed().join('') || `<p class="quiet">${none}</p>`;
}

function runHtml({ text, code, isBold, isRed, width, height, align }: Run): string {
  if (code) return `<span class="code">${code === 'qr' ? 'QR code' : 'Barcode'}: ${escaped(text)}</span>`;
  const style = [
    `font-size:${width}em;line-height:${(1.25 * height) / width}`,
    isBold || height > width ? 'font-weight:700' : '',
    isRed ? 'color:#c00' : '',
    align === 'left' ? '' : `display:block;text-align:${align}`,
  ];
  return `<span style="${style.filter(Boolean).join(';')}">${escaped(text)}</span>`;
}

const paperHtml = ({ runs, problem }: Paper) =>
  `<pre class="paper">${runs.map(runHtml).join('')}${problem ? `<b class="problem">${escaped(problem)}</b>` : ''}</pre>`;

function paperPanel(id: string, title: string, printer: PaperPrinter): Panel {
  const languages = [
    ['escpos', 'ESC/POS'],
    ['starline', 'Star Line'],
  ] as const;
  function output(): string {
    const { drawerPulses } = printer.getState();
    const drawer = drawerPulses > 0 ? `<p class="news">Drawer opened ${drawerPulses}×</p>` : '';
    return drawer + newestFirst(printer.papers, paperHtml, 'Nothing printed yet.');
  }
  const language = choice('protocol', 'Speaks', languages, (protocol) => printer.set({ protocol }));
  const controls = [...Object.values(common(printer)), language];
  return { id, title, address: `${printer.host}:${printer.port}`, controls, state: printer.getState, output };
}

function labelPanel(printer: LabelPrinter): Panel {
  const picture = (_: string, index: number) =>
    `<img class="paper" src="/labels/${index}.png" alt="Label ${index + 1}">`;
  return {
    id: 'labels',
    title: 'Label printer',
    address: `${printer.host}:${printer.port}`,
    controls: Object.values(common(printer)),
    state: printer.getState,
    output: () => newestFirst(printer.labels, picture, 'Nothing printed yet.'),
  };
}

function scalePanel({ scale }: CounterDevices): Panel {
  const { power, speed } = common(scale);
  const faults = [...LINKS, ['silent', 'Silent'], ['overloaded', 'Overload']] as const;
  const pans = [
    [true, 'Still'],
    [false, 'Moving'],
  ] as const;
  function weigh(grams: unknown): void {
    if (!isFiniteNumber(grams)) throw new Error('The weight must be a number.');
    scale.set({ grams });
  }
  return {
    id: 'scale',
    title: 'Scale',
    address: `${scale.host}:${scale.port}`,
    controls: [
      { name: 'grams', label: 'Grams', set: weigh },
      choice('stable', 'Pan', pans, (stable) => scale.set({ stable })),
      power,
      speed,
      choice('fault', 'Link', faults, (fault) => scale.set({ fault })),
    ],
    state: () => scale.getState(),
    output: () => `<p class="quiet">${scale.getState().connections > 0 ? 'A' : 'No'} register is reading it.</p>`,
  };
}

function readerPanel({ cardReader }: CounterDevices): Panel {
  const cards = [
    ['approves', 'Approves'],
    ['declines', 'Declines'],
    ['hangs', 'Hangs'],
    ['storesOffline', 'Stores offline'],
  ] as const;
  function output(): string {
    const { isWaitingForCard, storedOffline } = cardReader.getState();
    const charge = ({ amount = 0 }) => `<p class="charge">Charged <b>$${(amount / 100).toFixed(2)}</b></p>`;
    return [
      isWaitingForCard ? '<p class="news">Waiting for a card. Choose what it does.</p>' : '',
      storedOffline > 0 ? `<p class="news">${storedOffline} stored offline, until you choose another card.</p>` : '',
      newestFirst(cardReader.charged, charge, 'No card charged yet.'),
    ].join('');
  }
  return {
    id: 'reader',
    title: 'Card reader',
    address: new URL(cardReader.url).host,
    controls: [choice('card', 'Card', cards, (card) => cardReader.set({ card })), ...Object.values(common(cardReader))],
    state: cardReader.getState,
    output,
  };
}

export const panelsOf = (devices: CounterDevices): Panel[] => [
  readerPanel(devices),
  scalePanel(devices),
  paperPanel('receipts', 'Receipt printer', devices.receiptPrinter),
  paperPanel('kitchen', 'Kitchen printer', devices.kitchenPrinter),
  labelPanel(devices.labelPrinter),
];
