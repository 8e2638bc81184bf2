import { fail } from '#service/fail.ts';
import type { ModelSettings } from '#service/settings.ts';
import { pseudonyms } from './assistant-names.ts';

export interface ModelRequest {
  messages: { role: 'system' | 'user'; content: string }[];
  tools?: unknown[];
  tool_choice?: unknown;
  parallel_tool_calls?: boolean;
}

const PATIENCE_MS = 60_000;

/** Passes a request on to the school's language model. Nobody's name leaves with it. */
export async function askModel(model: ModelSettings, request: ModelRequest, names: string[], stop: AbortSignal) {
  const { hide, revealInJson } = pseudonyms(
    request.messages.map(({ content }) => content),
    names,
  );
  const messages = request.messages.map(({ role, content }) => ({
    role,
    content: role === 'user' ? hide(content) : content,
  }));
  let reason: string | number;
  try {
    const answer = await fetch(`${model.address}/chat/completions`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(model.key && { authorization: `Bearer ${model.key}` }) },
      body: JSON.stringify({ ...request, messages, model: model.name }),
      redirect: 'error',
      signal: AbortSignal.any([stop, AbortSignal.timeout(PATIENCE_MS)]),
    });
    // What the model decides is JSON within a text of the answer.
    const reveal = (key: string, value: unknown) =>
      typeof value === 'string' && /^(arguments|content)$/.test(key) ? revealInJson(value) : value;
    if (answer.ok) return JSON.parse(await answer.text(), reveal);
    reason = answer.status;
  } catch (error) {
    const { name, cause } = error as Error & { cause?: { code?: string } };
    reason = cause?.code ?? name;
  }
  if (stop.aborted) return fail(499, 'STOPPED', '任务已停止');
  return fail(502, 'MODEL_UNAVAILABLE', `芽宝的模型服务没有正常应答（${reason}），请稍后重试`);
}
