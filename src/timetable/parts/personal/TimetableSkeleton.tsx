/** The rows of a week, or on phones of a day, until the lessons have come. */
export function TimetableSkeleton() {
  return (
    <p
      role="status"
      className="flex h-131 items-start justify-center border-line border-t bg-[linear-gradient(var(--color-line)_1px,transparent_1px)] bg-[length:100%_62px] bg-[position:0_-1px] pt-5 text-ink-3 text-small max-md:h-77.5"
    >
      正在读取你的个人课表…
    </p>
  );
}
