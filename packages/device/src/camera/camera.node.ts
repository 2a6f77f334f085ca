import { useEffect } from 'react';
import { testCamera } from '../testing/test-views';
import type { Camera, CameraViewProps } from './camera.types';

function CameraView(props: CameraViewProps): null {
  useEffect(() => {
    testCamera.props = props;
    return () => {
      if (testCamera.props === props) testCamera.props = null;
    };
  });
  return null;
}

export const camera: Camera = { hasBackCamera: async () => testCamera.hasBackCamera, CameraView };
