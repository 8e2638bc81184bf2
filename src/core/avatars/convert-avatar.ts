/**
 * Redraws a picture on a canvas and reads it back as a PNG. The blob gets a temporary address,
 * which must last until the image has been drawn and is given back even when a step fails.
 */
const LONGEST_SIDE = 1024;

/** Makes any picture that the browser can show into a PNG of moderate size. */
export async function convertAvatarToPng(file: Blob): Promise<Blob> {
  if (!file.type.startsWith('image/')) throw new Error('头像格式无法识别');
  const address = URL.createObjectURL(file);
  try {
    const picture = await decode(address);
    const canvas = document.createElement('canvas');
    // Some pictures, such as an SVG without dimensions, report 0 as their size.
    const width = picture.naturalWidth || 512;
    const height = picture.naturalHeight || 512;
    // Only ever shrinks: 4000 × 3000 gives 0.256 and so 1024 × 768, while 200 × 100 keeps its
    // size.
    const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
    // A very thin picture would otherwise round to 0, and an empty canvas yields no PNG.
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    const surface = canvas.getContext('2d');
    if (!surface) throw new Error('当前浏览器不支持图片转换');
    surface.drawImage(picture, 0, 0, canvas.width, canvas.height);
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (!png) throw new Error('PNG转换失败');
    return png;
  } finally {
    URL.revokeObjectURL(address);
  }
}

function decode(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    picture.onload = () => resolve(picture);
    picture.onerror = () => reject(new Error('头像无法读取'));
    picture.src = address;
  });
}
