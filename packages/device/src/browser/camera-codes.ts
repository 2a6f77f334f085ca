import type { CameraCode, CameraFormat } from '../camera/camera.types';
import type { Stop } from '../device.types';
import { toError } from '../unknown';

const REST_BETWEEN_FRAMES_MS = 120;
// A licence's code is too fine for a browser's default of 640 by 480.
const BACK_CAMERA = { video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } } };

/** Shows the camera in `video` and reports the codes that it sees, until it is stopped or fails. */
export function watchCamera(
  video: HTMLVideoElement,
  formats: readonly CameraFormat[],
  onCodes: (codes: readonly CameraCode[]) => void,
  onError: (message: string) => void,
): Stop {
  let isStopped = false;
  let stream: MediaStream | undefined;

  function stop(): void {
    isStopped = true;
    if (stream && video.srcObject === stream) video.pause();
    for (const track of stream?.getTracks() ?? []) track.stop();
  }

  async function run(): Promise<void> {
    stream = await navigator.mediaDevices.getUserMedia(BACK_CAMERA);
    if (isStopped) return stop();
    video.srcObject = stream;
    // The detector weighs a megabyte, so it is loaded only now.
    const loading = import('./code-detector').then(({ createCodeDetector }) => createCodeDetector(formats));
    const [detect] = await Promise.all([loading, video.play()]);
    while (!isStopped) {
      if (!stream.active) throw new Error('The camera was disconnected.');
      const codes = await detect(video);
      if (codes.length > 0 && !isStopped) onCodes(codes);
      await new Promise((resolve) => setTimeout(resolve, REST_BETWEEN_FRAMES_MS));
    }
  }

  run().catch((error: unknown) => {
    // Stopping interrupts whatever was under way, and that is no failure.
    if (isStopped) return;
    stop();
    onError(toError(error).message);
  });
  return stop;
}
