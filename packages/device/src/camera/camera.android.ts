import type { Camera } from './camera.types';

/** This build has no camera library. */
export const camera: Camera = { hasBackCamera: async () => false, CameraView: () => null };
