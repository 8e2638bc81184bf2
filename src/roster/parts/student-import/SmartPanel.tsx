import { STUDENT_SCREENSHOT_PROMPT } from './import-prompts.ts';
import { SmartSource } from './SmartSource.tsx';
import type { StudentImport } from './use-student-import.ts';

const STEPS = [
  '复制下面的详细提示词。',
  '在豆包等你选择的 AI 工具中手动上传原截图，并发送提示词。',
  '复制 AI 返回的 TSV 表格，粘贴到上方输入框，再点“识别文本”；核对匹配结果后再导入。',
];

export function SmartPanel({ wizard }: { wizard: StudentImport }) {
  return (
    <div data-unwatched>
      <SmartSource
        label="智能导入学生信息"
        placeholder="粘贴含学生信息的图片或文档到这，智能识别导入。也可以粘贴 AI 整理后的表格文本。"
        hint="支持粘贴图片/文件，或拖拽 CSV、Excel、PDF、图片到这里"
        text={wizard.texts.smart}
        onTextChange={(smart) => wizard.write({ smart })}
        onText={wizard.readText}
        onFile={(file) => {
          wizard.write({ smart: '' });
          wizard.readWithService(file);
        }}
        isBusy={wizard.isBusy}
        hasFailed={wizard.errorText !== ''}
        prompt={STUDENT_SCREENSHOT_PROMPT}
        promptSteps={STEPS}
      />
    </div>
  );
}
