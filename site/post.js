/** Sends a form's values; a refusal is thrown with the service's own words. */
export async function post(path, body) {
  const answer = await fetch(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  }).catch(() => {
    throw new Error('网络异常，请检查连接');
  });
  const { ok, data, error } = await answer.json().catch(() => ({}));
  if (!answer.ok || !ok) throw new Error(error?.message ?? '服务暂时不可用，请稍后重试');
  return data;
}
