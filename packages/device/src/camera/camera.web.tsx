import { useEffect, useEffectEvent, useRef } from 'react';
import { View } from 'react-native';
import { watchCamera } from '../browser/camera-codes';
import type { Camera, CameraCode, CameraViewProps } from './camera.types';

const FILL = { position: 'absolute', width: '100%', height: '100%', objectFit: 'cover' } as const;

function CameraView({ formats, active, onCodes, onError, style }: CameraViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  const tellCodes = useEffectEvent((codes: readonly CameraCode[]) => onCodes(codes));
  const tellError = useEffectEvent((message: string) => onError?.(message));
  const watch = useEffectEvent((element: HTMLVideoElement) => watchCamera(element, formats, tellCodes, tellError));
  // A new list of the same formats must not restart the camera.
  const formatNames = formats.join();

  useEffect(() => (active && video.current ? watch(video.current) : undefined), [active, formatNames]);

  return (
    <View style={[{ overflow: 'hidden', backgroundColor: 'black' }, style]}>
      <video ref={video} muted playsInline aria-hidden style={FILL} />
    </View>
  );
}

export const camera: Camera = {
  hasBackCamera: async () =>
    (await navigator.mediaDevices.enumerateDevices()).some(({ kind }) => kind === 'videoinput'),
  CameraView,
};
