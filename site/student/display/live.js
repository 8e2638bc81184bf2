import { ask } from './service.js';

// A page has no camera here: teachers who look at this display see a drawing of what it shows.

const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
const pen = canvas.getContext('2d');
const MARGIN = 48;
const FONT = '"PingFang SC", "Microsoft YaHei", "Noto Sans SC", sans-serif';

/** Writes a text in three lines at most, and answers where the next one begins. */
function write(text, top, size, colour) {
  pen.font = `600 ${size}px ${FONT}`;
  pen.fillStyle = colour;
  const lines = [''];
  for (const character of text) {
    if (pen.measureText(lines.at(-1) + character).width > canvas.width - 2 * MARGIN) lines.push('');
    lines[lines.length - 1] += character;
  }
  const shown = lines.slice(0, 3);
  for (const [index, line] of shown.entries()) pen.fillText(line, MARGIN, top + (index + 1) * size * 1.25);
  return top + shown.length * size * 1.25 + 24;
}

/** Says what stands on the screen: a heading, and the texts below it. */
let describe = () => ({ heading: '', texts: [] });

function draw() {
  const { heading, texts } = describe();
  pen.fillStyle = '#13201a';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  let top = write(heading, MARGIN / 2, 48, '#ecf3ed');
  for (const text of texts) top = write(text, top, 44, '#b9c8be');
}

export async function sendFrame(commandId) {
  draw();
  const picture = await new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.8));
  const form = new FormData();
  form.append('frame', picture, 'frame.jpg');
  await ask(`frames/${commandId}`, 'PUT', form);
}

const viewers = new Set();
setInterval(() => viewers.size > 0 && draw(), 100);

export const isWatched = () => viewers.size > 0;

function leave(viewer) {
  viewers.delete(viewer);
  viewer.close();
}

export function endLiveVideo() {
  for (const viewer of viewers) leave(viewer);
}

async function answerOffer({ sessionId, offer }) {
  const viewer = new RTCPeerConnection();
  viewers.add(viewer);
  viewer.onconnectionstatechange = () => {
    if (/disconnected|failed|closed/.test(viewer.connectionState)) leave(viewer);
  };
  try {
    await viewer.setRemoteDescription({ type: 'offer', sdp: offer });
    const stream = canvas.captureStream();
    const [track] = stream.getVideoTracks();
    track.contentHint = 'text'; // rather fewer pictures than blurred ones
    viewer.addTrack(track, stream);
    await viewer.setLocalDescription();
    await hasGathered(viewer);
    await ask(`live/${sessionId}`, 'PUT', { answer: viewer.localDescription.sdp });
  } catch {
    leave(viewer); // the teacher's page goes on with pictures
  }
}

/** All ways to this computer, or those found within a second. */
function hasGathered(viewer) {
  return new Promise((resolve) => {
    setTimeout(resolve, 1000);
    viewer.onicegatheringstatechange = () => viewer.iceGatheringState === 'complete' && resolve();
  });
}

const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));

/** The service holds the question until somebody wants to watch, or for a while: `onAnswer` hears of both. */
export async function waitForViewers(isShowing, describeScreen, onAnswer) {
  describe = describeScreen;
  for (;;) {
    try {
      if (!isShowing()) throw new Error('nothing to see yet');
      const offer = await ask('live');
      if (offer && isShowing()) void answerOffer(offer);
      onAnswer();
    } catch {
      await pause(3000);
    }
  }
}
