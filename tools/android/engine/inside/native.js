// The engine's side of the device. Node plays the native modules (device.ts): each call goes there as a line of output,
// and each answer, event and timer comes back as a line of input.
(function () {
  const { facts, declared } = $android;
  const tell = (message) => print(`\u0001${JSON.stringify(message)}`);
  let lastId = 0;
  const newId = () => (lastId += 1);

  // JSON has no bytes, and an object that lives in Node goes by its number.
  const things = {};
  const convert = (value, change) => {
    if (typeof value !== 'object' || value === null) return typeof value === 'function' ? null : value;
    if (Array.isArray(value)) return value.map((part) => convert(part, change));
    const changed = change(value);
    if (changed !== undefined) return changed;
    return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, convert(part, change)]));
  };
  const pack = (whole) =>
    convert(whole, (value) => {
      if (value.$thing) return { $thing: value.$thing };
      return value instanceof Uint8Array
        ? { $bytes: Array.from(value, (byte) => String.fromCharCode(byte)).join('') }
        : undefined;
    });
  const unpack = (whole) =>
    convert(whole, ({ $bytes }) =>
      $bytes === undefined ? undefined : Uint8Array.from($bytes, (byte) => byte.charCodeAt(0)),
    );

  // Timers and React's tasks. Each has a turn of its own, since the engine runs what was promised when a turn ends.
  const turns = {};
  function later(work, delayMs = 0, isRepeated = false) {
    const id = newId();
    turns[id] = { work, delayMs, isRepeated };
    tell({ turn: id, delayMs });
    return id;
  }
  function cancel(id) {
    delete turns[id];
  }
  function takeTurn(id) {
    if (!turns[id]) return;
    const { work, delayMs, isRepeated } = turns[id];
    if (isRepeated) tell({ turn: id, delayMs });
    else cancel(id);
    work();
  }

  const answers = {};
  function ask(call) {
    const id = newId();
    tell({ ...call, call: id });
    return new Promise((resolve, reject) => (answers[id] = { resolve, reject }));
  }
  function settle({ answer, error, value }) {
    const { resolve, reject } = answers[answer];
    delete answers[answer];
    if (error) reject(Object.assign(new Error(error.message), { code: error.code }));
    else resolve(unpack(value));
  }

  function kindOf(Parent, members = {}) {
    function Kind() {}
    Kind.prototype = Object.assign(Object.create(Parent.prototype, { constructor: { value: Kind } }), members);
    return Kind;
  }
  const EventEmitter = kindOf(Object, {
    addListener(name, listener) {
      this.$listeners = [...(this.$listeners ?? []), { name, listener }];
      return { remove: () => this.removeListener(name, listener) };
    },
    removeListener(name, listener) {
      this.$listeners = this.$listeners?.filter((one) => one.name !== name || one.listener !== listener);
    },
    removeAllListeners(name) {
      this.$listeners = this.$listeners?.filter((one) => one.name !== name);
    },
    emit(name, ...args) {
      this.$listeners?.filter((one) => one.name === name).forEach(({ listener }) => listener(...args));
    },
  });
  const SharedObject = kindOf(EventEmitter);
  const NativeModule = kindOf(EventEmitter);

  /**
   * Gives `target` what its Kotlin declares, and no more. Whatever must be answered at once, Node has told in advance.
   */
  function declare(target, { calls, values }, address, told) {
    Object.keys(calls).forEach((name) => {
      target[name] = function (...args) {
        const call = { ...address(this), name, args: pack(args) };
        if (calls[name] === 'later') return ask(call);
        const answer = told(this)[name];
        if (answer === undefined) tell(call);
        return typeof answer === 'function' ? answer(...args) : answer;
      };
    });
    values.forEach((name) => {
      const get = function () {
        return told(this)[name] ?? null;
      };
      Object.defineProperty(target, name, { enumerable: true, get });
    });
  }

  function createClass(module, kind, members) {
    function createThing(...args) {
      Object.defineProperties(this, { $thing: { value: newId() }, $told: { value: {} } });
      things[this.$thing] = this;
      tell({ create: this.$thing, module, kind, args: pack(args) });
    }
    createThing.prototype = Object.create(SharedObject.prototype, { constructor: { value: createThing } });
    declare(
      createThing.prototype,
      members,
      ({ $thing }) => ({ thing: $thing }),
      ({ $told }) => $told,
    );
    return createThing;
  }

  const randomByte = () => Math.floor(Math.random() * 256);
  const randomUUID = () => 'xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx'.replace(/x/g, () => (randomByte() % 16).toString(16));
  let connections = 0;
  /** Answers that are wanted at once and differ each time. */
  const atOnce = {
    ExpoCrypto: {
      getRandomValues: (bytes) => void bytes.forEach((_, index) => (bytes[index] = randomByte())),
      randomUUID,
    },
    BrivelTcp: {
      open() {
        // Node counts them too.
        tell({ module: 'BrivelTcp', name: 'open', args: [] });
        return (connections += 1);
      },
    },
  };

  const modules = {};
  Object.keys(declared).forEach((name) => {
    const { calls, values, kinds } = declared[name];
    const told = { ...facts.modules[name], ...atOnce[name] };
    // A module may name its constants only as it runs.
    const unnamed = Object.keys(told).filter((one) => !calls[one] && !values.includes(one));
    modules[name] = new NativeModule();
    declare(
      modules[name],
      { calls, values: [...values, ...unnamed] },
      () => ({ module: name }),
      () => told,
    );
    Object.keys(kinds).forEach((kind) => (modules[name][kind] = createClass(name, kind, kinds[kind])));
  });

  Object.assign(globalThis, {
    expo: {
      modules,
      EventEmitter,
      NativeModule,
      SharedObject,
      SharedRef: kindOf(SharedObject),
      uuidv4: randomUUID,
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    },
    setTimeout: (work, delayMs, ...args) => later(() => work(...args), delayMs),
    setInterval: (work, delayMs, ...args) => later(() => work(...args), delayMs, true),
    requestAnimationFrame: (work) => later(() => work(Date.now()), 16),
    clearTimeout: cancel,
    clearInterval: cancel,
    cancelAnimationFrame: cancel,
    nativePerformanceNow: () => Date.now(),
    nativeLoggingHook: (log) => tell({ log }),
  });

  const stackOf = (error) => String(error?.stack ?? error);
  HermesInternal.enablePromiseRejectionTracker({
    allRejections: true,
    onUnhandled: (_, error) => tell({ fault: stackOf(error) }),
  });

  function receive(message) {
    if (message.turn) takeTurn(message.turn);
    else if (message.answer) settle(message);
    else if (message.told) Object.assign(things[message.thing].$told, unpack(message.told));
    else if (message.event) $android.emit(message.module, message.event, unpack(message.payload));
    else tell({ result: message.ask, value: $android.hands[message.name](...message.args) });
  }
  Object.assign($android, {
    tell,
    later,
    cancel,
    modules,
    receive(message) {
      try {
        receive(message);
      } catch (error) {
        tell({ fault: stackOf(error), result: message.ask });
      }
    },
  });
})();
