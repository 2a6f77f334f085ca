// `npm start` runs the device host with a build of the app. `npm run dev` (--hot) serves the sources with hot reload
// instead, and runs the host again whenever its own code changes.
import { fork } from 'node:child_process';
import { RESTART_EXIT_CODE } from './start/settings.mjs';

const STOP_WITHIN_MS = 4000;

let server;

function run(env) {
  server = fork(new URL('start/server.mjs', import.meta.url), { env });
  // The page that is open reloads by itself, at the address it has.
  let again = env;
  server.on('message', ({ url }) => {
    again = { ...env, BRIVEL_HOST_NO_OPEN: '1', BRIVEL_HOST_PORT: new URL(url).port };
  });
  server.on('exit', (code) => {
    if (code === RESTART_EXIT_CODE) run(again);
    else process.exitCode = code ?? 1;
  });
}

function stop(signal) {
  server.kill(signal);
  // SQLite runs on the host's only thread: inside one long statement it heeds no signal. What is committed is safe.
  setTimeout(() => server.kill('SIGKILL'), STOP_WITHIN_MS).unref();
}

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(signal));
run(process.argv.includes('--hot') ? { ...process.env, BRIVEL_HOST_PAGE: 'hot' } : process.env);
