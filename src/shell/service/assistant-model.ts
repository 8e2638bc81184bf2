import { isRecord } from '#core/is-record.ts';
import { fail } from '#service/fail.ts';
import type { ModelSettings } from '#service/settings.ts';
import agentRequest from './agent-request.json' with { type: 'json' };
import { pseudonyms } from './assistant-names.ts';

// The model is the school's and costs money. What the page's agent asks beside its question is always the same, so it
// stands in `agent-request.json` and is not for the page to choose; and only a step of the agent is passed on.

const PATIENCE_MS = 60_000;
const LONGEST_ANSWER = 1024 ** 2;

/** Asks for the agent's next step. Nobody's name leaves with the question. */
export async function askModel(model: ModelSettings, question: string, names: string[], stop: AbortSignal) {
  const { hide, revealInJson } = pseudonyms(question, names);
  const { system, ...tool } = agentRequest;
  const messages = [
    { role: 'system', content: system },
    { role: 'user', content: hide(question) },
  ];
  let reason: string | number;
  try {
    const answer = await fetch(`${model.address}/chat/completions`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(model.key && { authorization: `Bearer ${model.key}` }) },
      body: JSON.stringify({ messages, ...tool, model: model.name }),
      redirect: 'error',
      signal: AbortSignal.any([stop, AbortSignal.timeout(PATIENCE_MS)]),
    });
    // What the model decides is JSON within a text of the answer.
    const reveal = (key: string, value: unknown) =>
      typeof value === 'string' && /^(arguments|content)$/.test(key) ? revealInJson(value) : value;
    const step = answer.ok && stepIn(JSON.parse(await readShort(answer), reveal));
    if (step) return step;
    reason = answer.ok ? '回答不是操作步骤' : answer.status;
  } catch (error) {
    const { name, cause } = error as Error & { cause?: { code?: string } };
    reason = cause?.code ?? name;
  }
  if (stop.aborted) return fail(499, 'STOPPED', '任务已停止');
  return fail(502, 'MODEL_UNAVAILABLE', `芽宝的模型服务没有正常应答（${reason}），请稍后重试`);
}

async function readShort(answer: Response): Promise<string> {
  const chunks: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of answer.body ?? []) {
    length += chunk.length;
    if (length > LONGEST_ANSWER) throw new Error('The answer is too long.');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}

const TOOL = agentRequest.tool_choice.function.name;
const ACTIONS = new Set(
  agentRequest.tools.flatMap((tool) =>
    tool.function.parameters.properties.action.anyOf.flatMap(({ properties }) => Object.keys(properties)),
  ),
);

/** Some models call an action by its own name, others write the call as text: the agent understands them all. */
function stepIn(answer: unknown) {
  const [choice] = isRecord(answer) && Array.isArray(answer.choices) ? answer.choices : [];
  const { content, tool_calls: calls } = choice?.message ?? {};
  const call = calls?.[0];
  const passOn = (message: object) => ({
    choices: [{ finish_reason: choice.finish_reason, message: { role: 'assistant', ...message } }],
  });
  if (call?.function) {
    const { name, arguments: input } = call.function;
    return ACTIONS.has(name) || (name === TOOL && isStep(input)) ? passOn({ tool_calls: [call] }) : undefined;
  }
  const written = typeof content === 'string' ? /{[\s\S]*}/.exec(content)?.[0] : undefined;
  return isStep(written) ? passOn({ content: written }) : undefined;
}

function isStep(input: unknown): boolean {
  const step = typeof input === 'string' ? parsed(input) : input;
  if (typeof step === 'string') return isStep(step);
  if (!isRecord(step)) return false;
  const call = isRecord(step.function) ? step.function : step;
  return 'action' in step || Object.keys(step).some((name) => ACTIONS.has(name)) || isStep(call.arguments);
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
