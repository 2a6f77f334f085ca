import { readFileSync } from 'node:fs';
import { root } from '../../run.mjs';
import { askAutolinking } from '../linking.mjs';

const DECLARATION = /\b(Name|Function|AsyncFunction|Constant|Property|Class)(?:<[^(]*>)?\(\s*(?:"(\w+)"|(\w+))/g;

/** An Expo module names all that it offers in its definition. */
function readModule(source) {
  const module = { calls: {}, values: [], kinds: {} };
  let name = '';
  let members = module;
  for (const [, word, text, constant] of source.matchAll(DECLARATION)) {
    if (word === 'Name') name = text ?? new RegExp(`\\b${constant} = "(\\w+)"`).exec(source)[1];
    else if (word === 'Class') members = module.kinds[text ?? constant] = { calls: {}, values: [] };
    else if (word === 'Function') members.calls[text] = 'now';
    else if (word === 'AsyncFunction') members.calls[text] = 'later';
    else members.values.push(text);
  }
  return [name, module];
}

const CARD_LIBRARIES = {
  StripeTerminalReactNative:
    '@stripe/stripe-terminal-react-native/android/src/main/java/com/stripeterminalreactnative/StripeTerminalReactNativeModule.kt',
  StripeSdk: '@stripe/stripe-react-native/android/src/main/java/com/reactnativestripesdk/StripeSdkModule.kt',
};

/** These are written for React Native. Unlike Expo, it lets what an operation throws end the app. */
function readCardLibrary([name, path]) {
  const source = readFileSync(`${root}node_modules/${path}`, 'utf8');
  const operations = source
    .split('@ReactMethod')
    .slice(1)
    .map((text) => ({ name: /\bfun (\w+)/.exec(text)[1], catches: /catch \(\w+: (Exception|Throwable)\)/.test(text) }));
  const calls = Object.fromEntries(operations.map((operation) => [operation.name, 'later']));
  const deadly = operations.filter(({ catches }) => !catches).map((operation) => operation.name);
  return [name, { calls: { ...calls, getConstants: 'now' }, values: [], kinds: {}, deadly }];
}

/**
 * What the linked native modules offer to the script, read from their Kotlin. So a call that they don't have fails
 * on the engine too, whatever device.ts answers.
 */
export async function readDeclaredModules() {
  const { modules } = await askAutolinking('resolve');
  const files = modules
    .flatMap(({ projects = [] }) => projects)
    .flatMap(({ sourceDir, modules: classes = [] }) =>
      classes.map((one) => `${sourceDir}/src/main/java/${(one.classifier ?? one).replaceAll('.', '/')}.kt`),
    );
  return Object.fromEntries([
    ...files.map((file) => readModule(readFileSync(file, 'utf8'))),
    ...Object.entries(CARD_LIBRARIES).map(readCardLibrary),
  ]);
}
