import { entryPoints } from './entry-points';

/** React Native's own request reads "file:" and "content:" addresses, which Expo's fetch does not. */
export const readFile = (address: string): Promise<Uint8Array> =>
  new Promise((resolve, reject) => {
    const fail = () => reject(new Error('The selected document could not be read.'));
    if (!entryPoints.XMLHttpRequest || !/^(file|content):/i.test(address)) return fail();
    const request = new entryPoints.XMLHttpRequest();
    request.open('GET', address);
    // Only as a blob is a local address handed to the content resolver.
    request.responseType = 'blob';
    request.onerror = fail;
    request.onload = () => {
      const reader = new FileReader();
      reader.onerror = fail;
      reader.onload = () => (reader.result instanceof ArrayBuffer ? resolve(new Uint8Array(reader.result)) : fail());
      reader.readAsArrayBuffer(request.response);
    };
    request.send();
  });
