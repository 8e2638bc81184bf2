import { classNames } from '#core/kit/class-names.ts';
import { type OnboardingStep, onboardingSteps } from '../../model/onboarding.ts';

const COUNT = onboardingSteps.length;

/** A bar for each step: passed, current, left out, still to come. */
export function OnboardingProgress({ index, skipped }: { index: number; skipped: readonly OnboardingStep[] }) {
  return (
    <div
      role="progressbar"
      aria-label="新教师引导进度"
      aria-valuemin={1}
      aria-valuemax={COUNT}
      aria-valuenow={index + 1}
      aria-valuetext={`第 ${index + 1} 步，共 ${COUNT} 步：${onboardingSteps[index]?.title}`}
    >
      <p className="mb-2 flex justify-between text-small">
        <span className="max-md:hidden">新教师快速设置</span>
        <span aria-live="polite" className="ml-auto">
          {index + 1} / {COUNT}
        </span>
      </p>
      <ol className="grid grid-cols-3 gap-2">
        {onboardingSteps.map(({ id, title }, at) => (
          <li key={id}>
            <div
              className={classNames(
                'h-1.5 rounded-full',
                at === index && 'bg-primary',
                at < index && (skipped.includes(id) ? 'bg-line-strong' : 'bg-leaf'),
                at > index && 'bg-sunken',
              )}
            />
            <p className={classNames('mt-1 text-note max-md:hidden', at === index && 'font-semibold text-ink')}>
              {title}
            </p>
          </li>
        ))}
      </ol>
    </div>
  );
}
