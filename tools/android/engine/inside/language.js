// What React Native's engine (0.14) has and the newest one on npm (0.12) lacks. Nothing else: a method that Android
// doesn't have, such as `toSorted`, must fail here as it would there.
(function () {
  function add(target, methods) {
    Object.keys(methods).forEach((name) => {
      Object.defineProperty(target, name, { value: methods[name], configurable: true, writable: true });
    });
  }

  function at(index) {
    const place = Math.trunc(index) || 0;
    return this[place < 0 ? this.length + place : place];
  }
  [Array.prototype, String.prototype, Object.getPrototypeOf(Uint8Array.prototype)].forEach((kind) => add(kind, { at }));

  add(Array.prototype, {
    toReversed() {
      return this.slice().reverse();
    },
    toSpliced(...change) {
      const copy = this.slice();
      copy.splice(...change);
      return copy;
    },
    with(index, value) {
      const copy = this.slice();
      copy[index < 0 ? copy.length + index : index] = value;
      return copy;
    },
  });

  add(Promise, {
    allSettled(all) {
      const settle = (one) =>
        Promise.resolve(one).then(
          (value) => ({ status: 'fulfilled', value }),
          (reason) => ({ status: 'rejected', reason }),
        );
      return Promise.all(Array.from(all, settle));
    },
    any(all) {
      // `all`, turned round: one that succeeds ends the wait.
      const swap = (one) =>
        Promise.resolve(one).then(
          (value) => Promise.reject({ value }),
          (error) => error,
        );
      const fail = (errors) => Promise.reject(Object.assign(new Error('All promises were rejected'), { errors }));
      return Promise.all(Array.from(all, swap)).then(fail, ({ value }) => value);
    },
  });

  function TextEncoder() {}
  add(TextEncoder.prototype, {
    encode(text = '') {
      // A lone half of a surrogate pair has no UTF-8.
      const whole = String(text).replace(/[\ud800-\udbff][\udc00-\udfff]|[\ud800-\udfff]/g, (found) =>
        found.length === 2 ? found : '\ufffd',
      );
      const bytes = unescape(encodeURIComponent(whole));
      return Uint8Array.from(bytes, (byte) => byte.charCodeAt(0));
    },
  });

  const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';
  /** Takes `text` as a run of bits, `from` of them in each character, and gives it back with `to` in each. */
  function regroup(text, from, to, read, write) {
    let bits = 0;
    let count = 0;
    let result = '';
    for (let index = 0; index < text.length; index += 1) {
      bits = ((bits << from) | read(text[index])) & 0xffff;
      for (count += from; count >= to; count -= to) result += write((bits >> (count - to)) & ((1 << to) - 1));
    }
    return { result, rest: count && write((bits << (to - count)) & ((1 << to) - 1)) };
  }
  function digitOf(character) {
    const digit = DIGITS.indexOf(character);
    if (digit < 0) throw new Error('Not a valid base64 encoded string');
    return digit;
  }
  function byteOf(character) {
    const byte = character.charCodeAt(0);
    if (byte > 255) throw new Error('Found invalid character when converting to base64');
    return byte;
  }

  add(globalThis, {
    TextEncoder,
    btoa(bytes) {
      const { result, rest } = regroup(String(bytes), 8, 6, byteOf, (digit) => DIGITS[digit]);
      const digits = rest === 0 ? result : result + rest;
      return digits + '='.repeat((4 - (digits.length % 4)) % 4);
    },
    atob: (digits) =>
      regroup(String(digits).replace(/[\s=]/g, ''), 6, 8, digitOf, (byte) => String.fromCharCode(byte)).result,
  });
})();
