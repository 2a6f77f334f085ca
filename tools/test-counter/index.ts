export { storeCounterPrinters } from './device-settings';
export { codesOnLabel, labelPicture } from './label-picture';
export type { Paper } from './paper';
export { startTestCounter, type TestCounter, type TestCounterOptions } from './test-counter';
export { type CounterWords, createCounterWords } from './words';
export { startWebRegister } from './web-register/web-register';
