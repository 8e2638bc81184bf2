import { post } from './post.js';

const error = document.getElementById('error');

/** Does what a button stands for, and tells whether it was done; what went wrong is said on the page. */
export async function attempt(button, work) {
  error.textContent = '';
  button.disabled = true;
  try {
    await work();
    return true;
  } catch (failure) {
    error.textContent = `⚠️ ${failure.message}`;
    return false;
  } finally {
    button.disabled = false;
  }
}

/** Lets a button send a code to the phone number in its form, once a minute. */
export function offerCode(button, path, onSent = () => {}) {
  const { phone, code } = button.form;

  function countDown(seconds) {
    button.disabled = seconds > 0;
    button.textContent = seconds > 0 ? `${seconds}s 后重试` : '获取验证码';
    if (seconds > 0) setTimeout(countDown, 1000, seconds - 1);
  }

  button.addEventListener('click', async () => {
    if (!phone.reportValidity() || !(await attempt(button, () => post(path, { phone: phone.value })))) return;
    countDown(60);
    code.focus();
    onSent();
  });
}
