const FIRST_FRAME_LIMIT_MS = 10_000;
/** Automatic exposure starts dark. */
const EXPOSURE_MS = 700;

/** There from the moment the camera is wanted until it is stopped. */
let camera: { video: Promise<HTMLVideoElement | undefined>; off: AbortController } | undefined;
let stream: MediaStream | undefined;

export function hasCameraCapture(): boolean {
  return Boolean(navigator.mediaDevices?.getUserMedia);
}

/** Gives the running camera's video, or nothing when the camera was stopped before it had opened. */
export function ensureCaptureCamera(): Promise<HTMLVideoElement | undefined> {
  const failed = stream && !stream.getVideoTracks().some((track) => track.readyState === 'live');
  if (camera && !failed) return camera.video;
  stopCaptureCamera();
  const off = new AbortController();
  const video = openCamera(off.signal);
  camera = { video, off };
  video.catch(stopCaptureCamera);
  return video;
}

export function stopCaptureCamera(): void {
  camera?.off.abort();
  camera = undefined;
  if (stream) stopTracks(stream);
  stream = undefined;
}

async function openCamera(off: AbortSignal): Promise<HTMLVideoElement | undefined> {
  try {
    const opened = await navigator.mediaDevices.getUserMedia({ video: true, audio: false });
    if (off.aborted) {
      stopTracks(opened);
      return undefined;
    }
    stream = opened;
    const video = document.createElement('video');
    video.muted = true;
    video.playsInline = true;
    video.srcObject = opened;
    // Browsers hold back videos of hidden pages; the wait for a frame has its own limit.
    video.play().catch(() => {});
    await waitForVideoFrame(video, off);
    if (!off.aborted) await wait(EXPOSURE_MS);
    return off.aborted ? undefined : video;
  } catch (error) {
    if (off.aborted) return undefined;
    throw error;
  }
}

/** Ends at the first frame, and as soon as the camera goes off: a stopped one sends no frame any more. */
export function waitForVideoFrame(video: HTMLVideoElement, off: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error('摄像头还没有画面')), FIRST_FRAME_LIMIT_MS);
    const done = () => {
      clearTimeout(limit);
      resolve();
    };
    off.addEventListener('abort', done);
    if ('requestVideoFrameCallback' in video) {
      video.requestVideoFrameCallback(done);
      return;
    }
    const element: HTMLVideoElement = video;
    const look = () => {
      if (element.videoWidth > 0 && element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) done();
      else if (!off.aborted) requestAnimationFrame(look);
    };
    look();
  });
}

/** The present picture at the camera's full resolution. */
export async function photograph(video: HTMLVideoElement): Promise<Blob> {
  if (video.videoWidth === 0 || video.videoHeight === 0) throw new Error('摄像头还没有画面');
  const surface = document.createElement('canvas');
  surface.width = video.videoWidth;
  surface.height = video.videoHeight;
  surface.getContext('2d')?.drawImage(video, 0, 0);
  const photo = await new Promise<Blob | null>((resolve) => surface.toBlob(resolve, 'image/jpeg', 0.86));
  if (!photo) throw new Error('照片生成失败');
  return photo;
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
