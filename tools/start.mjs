// `npm start`: runs the device host with the app's page, and again whenever the host's own code changes.
import { fork } from 'node:child_process';
import { RESTART_EXIT_CODE } from './start/settings.mjs';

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

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
run(process.env);
