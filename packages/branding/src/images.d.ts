/** The bundler turns a picture into what an image view takes: an asset number on Android, an address in the browser. */
declare module '*.png' {
  const source: import('react-native').ImageSourcePropType;
  export default source;
}
