export { createPosScreen } from './pos-screen';
