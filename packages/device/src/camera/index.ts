import { camera } from './camera';

export type * from './camera.types';
export const { CameraView, hasBackCamera } = camera;
