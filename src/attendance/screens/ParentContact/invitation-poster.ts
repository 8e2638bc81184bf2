/*
 * Draws an invitation with its QR code on a canvas that is never attached to the page, then
 * encodes it as a PNG and saves it. Drawing is synchronous and encoding is not, so success is
 * reported only from the `toBlob` callback. A missing 2D context or an empty blob ends in an error
 * toast and no file.
 */
import { saveFile } from '#core/files/save-file.ts';
import { qrCodePath } from '#core/kit/QrCode.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';

const WIDTH = 900;
const HEIGHT = 1200;
/**
 * Centred, since 150 + 600 + 150 = 900. It covers 245 to 845 downwards, between the text baselines
 * at 198 and 925; moving one means checking the others.
 */
const CODE = { x: 150, y: 245, side: 600 };
const INK = '#0f172a';
const NOTE = '#64748b';

interface Poster {
  className: string;
  link: string;
  expiresAt: string;
}

/** Saves a sheet to hang in the classroom or to send to the parents' group. */
export function saveInvitationPoster(poster: Poster): void {
  const canvas = sheetOf(WIDTH, HEIGHT);
  const pen = canvas.getContext('2d');
  if (!pen) {
    toastError('当前浏览器无法生成海报。');
    return;
  }
  draw(pen, poster);
  canvas.toBlob((image) => {
    if (!image) {
      toastError('海报生成失败，请改用复制链接。');
      return;
    }
    saveFile(image, `${poster.className}-家长邀请.png`);
    toastSuccess('邀请海报已下载。');
  }, 'image/png');
}

const sheetOf = (width: number, height: number) => Object.assign(document.createElement('canvas'), { width, height });

function draw(pen: CanvasRenderingContext2D, { className, link, expiresAt }: Poster) {
  // A new canvas is transparent and PNG keeps that, so the white ground has to be painted before
  // anything else.
  pen.fillStyle = '#ffffff';
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  pen.textAlign = 'center';
  const write = (text: string, baseline: number, font: string, color: string) => {
    pen.font = `${font} system-ui, sans-serif`;
    pen.fillStyle = color;
    pen.fillText(text, WIDTH / 2, baseline);
  };
  write('Kelvo 课岚网', 92, '700 42px', INK);
  write(`${className} 家长邀请`, 155, '700 34px', INK);
  write('扫码打开链接，登录后提交孩子信息', 198, '24px', NOTE);
  drawCode(pen, link);
  write('请在有效期内完成申请', 925, '600 28px', INK);
  write(`有效至 ${momentText(expiresAt)}`, 970, '22px', NOTE);
  write('申请提交后由班主任审核，审核前不会看到学生数据', 1030, '20px', NOTE);
}

/** First one pixel for each square, then enlarged: no hair lines between neighbours. */
function drawCode(pen: CanvasRenderingContext2D, link: string) {
  const { path, size } = qrCodePath(link);
  const small = sheetOf(size, size);
  small.getContext('2d')?.fill(new Path2D(path));
  pen.imageSmoothingEnabled = false;
  pen.drawImage(small, CODE.x, CODE.y, CODE.side, CODE.side);
}
