import { useLayoutEffect, useRef, useState } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useComposedText } from '#core/kit/use-composed-text.ts';
import { typeSites } from '../../../model/site-list.ts';

const LONGEST_LIST = 1_500;

/** Written anew at each change, one site per line. */
export function SiteBox({
  sites,
  disabled,
  onChange,
}: {
  sites: string[];
  disabled: boolean;
  onChange(sites: string[]): void;
}) {
  const box = useRef<HTMLTextAreaElement>(null);
  const [typed, setTyped] = useState<{ caret: number; gap: number | null }>({ caret: 0, gap: null });

  const field = useComposedText(sites.join('\n'), (text) => {
    const next = typeSites({ sites, ...typed }, text, box.current?.selectionStart ?? text.length);
    setTyped(next);
    onChange([...next.sites]);
  });

  useLayoutEffect(() => {
    if (document.activeElement === box.current) box.current?.setSelectionRange(typed.caret, typed.caret);
  }, [typed]);

  return (
    <Field
      label="课间娱乐网站域名（每行一个）"
      hint="匹配主域及其子域。大屏本机 ActivityWatch 浏览器采集器发现匹配网址且处于真实课间时立即拍照；完整网址只在本机处理。"
    >
      <Textarea
        ref={box}
        rows={3}
        maxLength={LONGEST_LIST}
        disabled={disabled}
        spellCheck={false}
        autoCapitalize="off"
        className="max-h-24"
        {...field}
      />
    </Field>
  );
}
