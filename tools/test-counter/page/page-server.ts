import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import { json, text } from 'node:stream/consumers';
import { errorMessage } from '@brivel/core/values';
import type { CounterDevices } from '../devices';
import { labelPicture } from '../label-picture';
import { LOOPBACK, startSwitchedServer } from '../switched-server';
import { type Control, escaped, type Panel, panelsOf } from './panels';

type Reply = [status: number, type: string, body: string | Uint8Array];

const PRINTED_LABEL = /^GET \/labels\/(\d+)\.png$/;
const LABEL_PREVIEW = /^POST \/v1\/printers\/8dpmm\/labels\/(\d{1,2}(?:\.\d+)?)x(\d{1,2}(?:\.\d+)?)\/0\/$/;

function controlHtml(panel: Panel, { name, label, choices }: Control): string {
  const path = `${panel.id}/${name}`;
  if (!choices)
    return `<label class="control"><span>${label}</span><input type="number" step="any" name="${path}"></label>`;
  const options = choices.map(
    ([value, words]) =>
      `<label><input type="radio" name="${path}" value="${escaped(JSON.stringify(value))}">${words}</label>`,
  );
  return `<div class="control" role="radiogroup" aria-label="${label}"><span>${label}</span><div>${options.join('')}</div></div>`;
}

const panelHtml = (panel: Panel) => `<section id="${panel.id}" aria-label="${panel.title}">
  <h2>${panel.title} <small>${panel.address}</small></h2>
  ${panel.controls.map((control) => controlHtml(panel, control)).join('')}
  <div class="output"></div>
</section>`;

/** The counter's one page, and the label previews. */
export async function startCounterPage(devices: CounterDevices, port = 0) {
  const panels = panelsOf(devices);
  const controls = new Map<string, Control>(
    panels.flatMap((panel) => panel.controls.map((control) => [`PUT /${panel.id}/${control.name}`, control] as const)),
  );
  const pictures = new Map<string, Promise<Uint8Array>>();

  function pictureOf(zpl: string): Promise<Uint8Array> {
    const picture = pictures.get(zpl) ?? labelPicture(zpl);
    pictures.set(zpl, picture);
    return picture;
  }

  async function answer(request: IncomingMessage): Promise<Reply> {
    const asked = `${request.method} ${request.url}`;
    if (asked === 'GET /') {
      const page = await readFile(new URL('counter.html', import.meta.url), 'utf8');
      return [200, 'text/html; charset=utf-8', page.replace('<!-- panels -->', () => panels.map(panelHtml).join(''))];
    }
    if (asked === 'GET /panels') {
      const shown = panels.map(({ id, state, output }) => ({ id, state: state(), output: output() }));
      return [200, 'application/json', JSON.stringify(shown)];
    }

    const control = controls.get(asked);
    if (control) {
      await control.set(await json(request));
      return [200, 'text/plain', 'Done.'];
    }
    const label = devices.labelPrinter.labels[Number(PRINTED_LABEL.exec(asked)?.[1])];
    if (label) return [200, 'image/png', await pictureOf(label)];
    const [, width, length] = LABEL_PREVIEW.exec(asked) ?? [];
    if (!width) return [404, 'text/plain', `The test counter does not know ${asked}.`];
    return [
      200,
      'image/png',
      await labelPicture(await text(request), { width: Number(width), length: Number(length) }),
    ];
  }

  const server = createServer((request, response) => {
    void answer(request)
      .catch((error: unknown): Reply => [400, 'text/plain', errorMessage(error, 'The request failed.')])
      .then(([status, type, body]) =>
        response.writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(body),
      );
  });
  const { power, port: takenPort } = await startSwitchedServer(server, LOOPBACK, port);
  return { ...power, url: `http://${LOOPBACK}:${takenPort}` };
}
