import { PageAgentCore } from '@page-agent/core';
import { parseErrorEnvelope } from '#core/request/errors.ts';
import { readJson } from '#core/request/transport.ts';
import { type AssistantActivity, pageAgentInstructions, systemInstruction } from './assistant-rules.ts';
import { GuardedPage } from './guarded-page.ts';
import { guardedModelFetch, MODEL_BASE } from './model-client.ts';
import { applyPageGuard } from './page-guard.ts';
import { redactModelRequest, redactPageContent } from './redaction.ts';

/** What the agent reports when the model ends a task without a word. */
const NO_TEXT = 'no text provided';
const STOPPED = '任务已停止，没有继续执行后续操作。';
/** Added to whatever the model says of it. */
const LEFT_TO_USER = '需要保存或提交的步骤没有执行，请自己操作。';

/** Carries out one task and returns what to tell the teacher. It touches nothing more once `stop` is aborted. */
export async function runAgent(
  task: string,
  { maxSteps, stop, onActivity }: { maxSteps: number; stop: AbortSignal; onActivity: (is: AssistantActivity) => void },
): Promise<string> {
  if (stop.aborted) return STOPPED; // while this module was on its way
  let refusal = '';
  const page = new GuardedPage(stop);
  const agent = new PageAgentCore({
    pageController: page,
    baseURL: MODEL_BASE,
    model: 'server-managed',
    language: 'zh-CN',
    maxSteps,
    maxRetries: 1,
    stepDelay: 0.5,
    experimentalScriptExecutionTool: false,
    experimentalLlmsTxt: false,
    customFetch: async (request, options) => {
      const response = await guardedModelFetch(request, options);
      refusal = response.ok ? '' : parseErrorEnvelope(response, await readJson(response.clone()), '').message;
      return response;
    },
    transformPageContent: redactPageContent,
    transformRequestBody: redactModelRequest,
    instructions: {
      system: systemInstruction,
      getPageInstructions: (address) => pageAgentInstructions(new URL(address).pathname),
    },
    onBeforeStep: () => void applyPageGuard(document, location.pathname),
  });
  agent.addEventListener('activity', (event) => {
    if (!stop.aborted) onActivity((event as CustomEvent<AssistantActivity>).detail);
  });
  stop.addEventListener('abort', () => agent.stop(), { once: true });

  const carryOut = async () => {
    const { success, data } = await agent.execute(task);
    const text = data === NO_TEXT ? '' : data;
    if (success) return text || '任务已完成，请检查页面结果。';
    if (agent.status === 'stopped') return STOPPED;
    // An end that the model did not choose is told in the program's own words, not in those of the agent's makers.
    const reason = agent.status === 'completed' ? text : refusal;
    return reason || '芽宝未能完成任务，请调整描述后重试。';
  };
  try {
    const outcome = await carryOut().finally(() => page.handBack());
    return page.hasRefusedWrites ? `${outcome}\n${LEFT_TO_USER}` : outcome;
  } finally {
    agent.dispose();
  }
}
