const FIRST_FRAME_LIMIT_MS = 10_000;
/** Automatic exposure starts dark. */
const EXPOSURE_MS = 700;

/** Set from the moment the camera is wanted until it is stopped. */
let opening: Promise<HTMLVideoElement | undefined> | undefined;
let stream: MediaStream | undefined;

export function hasCameraCapture(): boolean {
  return Boolean(navigator.mediaDevices?.getUserMedia);
}

/** Gives the running camera's video, or nothing when the camera was stopped before it had opened. */
export function ensureCaptureCamera(): Promise<HTMLVideoElement | undefined> {
  const failed = stream && !stream.getVideoTracks().some((track) => track.readyState === 'live');
  if (opening && !failed) return opening;
  stopCaptureCamera();
  const mine = openCamera(() => opening === mine);
  opening = mine;
  mine.catch(stopCaptureCamera);
  return mine;
}

export function stopCaptureCamera(): void {
  if (stream) stopTracks(stream);
  stream = undefined;
  opening = undefined;
}

async function openCamera(isWanted: () => boolean): Promise<HTMLVideoElement | undefined> {
  try {
    const opened = await navigator.mediaDevices.getUserMedia({ video: true, audio: false });
    if (!isWanted()) {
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
    await waitForVideoFrame(video);
    await wait(EXPOSURE_MS);
    return isWanted() ? video : undefined;
  } catch (error) {
    if (isWanted()) throw error;
    return undefined;
  }
}

export function waitForVideoFrame(video: HTMLVideoElement): Promise<void> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error('摄像头还没有画面')), FIRST_FRAME_LIMIT_MS);
    const arrived = () => {
      clearTimeout(limit);
      resolve();
    };
    if ('requestVideoFrameCallback' in video) {
      video.requestVideoFrameCallback(arrived);
      return;
    }
    const element: HTMLVideoElement = video;
    const look = () => {
      if (element.videoWidth > 0 && element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) arrived();
      else requestAnimationFrame(look);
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
