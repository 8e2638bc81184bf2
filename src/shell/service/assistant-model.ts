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
  const answer = await fetch(`${model.address}/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(model.key && { authorization: `Bearer ${model.key}` }) },
    body: JSON.stringify({ ...request, messages, model: model.name }),
    redirect: 'error',
    signal: AbortSignal.any([stop, AbortSignal.timeout(PATIENCE_MS)]),
  }).catch(({ name, cause }) => unavailable(cause?.code ?? name));
  if (!answer.ok) return unavailable(answer.status);
  const body = await answer.json().catch(() => unavailable('JSON'));
  for (const { message } of body.choices ?? []) {
    for (const call of message?.tool_calls ?? []) call.function.arguments = revealInJson(call.function.arguments);
  }
  return body;
}

const unavailable = (reason: string | number) =>
  fail(502, 'MODEL_UNAVAILABLE', `芽宝的模型服务没有正常应答（${reason}），请稍后重试`);
