export {
  beginPrintRenderingTrace,
  type PrintRenderOrigin,
  type PrintTraceRecorder,
  type TracedPrintRequest,
} from './render-trace';
