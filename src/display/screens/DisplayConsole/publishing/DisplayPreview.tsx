import { type PublishContentType, publishContentOf, publishContents } from './publish-content.ts';

/** A small display that shows what can be published, one kind after the other. */
export function DisplayPreview({
  shown,
  onShow,
}: {
  shown: PublishContentType;
  onShow: (type: PublishContentType) => void;
}) {
  const { title, description } = publishContentOf(shown);
  return (
    <section
      aria-label="班级大屏预览"
      className="dark flex min-h-42 w-75 shrink-0 flex-col rounded-control bg-canvas px-5 py-4 text-ink-2 max-md:w-auto max-md:rounded-none"
    >
      <p className="text-ink-3 text-note">班级大屏预览</p>
      <p className="mt-2 font-semibold text-hero text-ink">{title}</p>
      <p className="text-small">{description}</p>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label="大屏内容轮换" className="-ml-2 mt-auto flex">
        {publishContents.map((content) => (
          <button
            key={content.type}
            type="button"
            aria-label={`切换到${content.title}`}
            aria-pressed={content.type === shown}
            onClick={() => onShow(content.type)}
            className="grid size-6 place-items-center rounded-full before:size-2 before:rounded-full before:bg-line-strong aria-pressed:before:bg-ink max-md:size-10"
          />
        ))}
      </div>
    </section>
  );
}
