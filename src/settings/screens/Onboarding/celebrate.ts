/** Paper falls once over the page, in four colours of the workbench. */
export async function celebrate(): Promise<void> {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  try {
    const { default: confetti } = await import('canvas-confetti');
    // Not the ready-made one: that draws in a worker of its own making.
    const fire = confetti.create(undefined, { resize: true });
    await fire({
      particleCount: 120,
      spread: 78,
      startVelocity: 32,
      scalar: 0.9,
      origin: { y: 0.64 },
      colors: ['#19ad69', '#0b6e45', '#f2b65a', '#3d7fb8'],
    });
  } catch {
    // Without it the class is there all the same.
  }
}
