import { expect, it } from 'vitest';
import { withoutSecrets } from './log-refusal.ts';

it.each([
  ['code 123456 for +8613800000001 refused', 'code *** for +86138****0001 refused'],
  ['接收号码 13800000001 无效，验证码 123456', '接收号码 138****0001 无效，验证码 ***'],
  ['sign ["%2213800000001%22"] again', 'sign ["%22138****0001%22"] again'],
  ['corpsecret=a%2Bb%3D was wrong: a+b=', 'corpsecret=*** was wrong: ***'],
  ['see https://kelan.example.cn/confirm-email.html#T0K for more', 'see kelan.example.cn/… for more'],
  ['550 5.1.1 <linxiaoyu@school.cn>: no such user', '550 5.1.1 <l***@school.cn>: no such user'],
  ['access_token 8Kx_fQ2mZ-41bTTaL0p9wQ expired', 'access_token *** expired'],
  ['not allow to access from your ip, from ip: 203.0.113.9', 'not allow to access from your ip, from ip: 203.0.113.9'],
  ['limit; request 6C1F4B0E-2A1D-4E37-9D0B-0C8F4D7A1B22', 'limit; request 6C1F4B0E-2A1D-4E37-9D0B-0C8F4D7A1B22'],
  ['触发 isv.BUSINESS_LIMIT_CONTROL\n2027 forged line', '触发 isv.BUSINESS_LIMIT_CONTROL 2027 forged line'],
])('keeps of “%s” what may be read', (said, kept) => {
  expect(withoutSecrets(said, ['123456', 'a+b='])).toBe(kept);
});

it('reads of a whole page its beginning', () => {
  expect(withoutSecrets(`502 ${'no '.repeat(200)}${'x'.repeat(2_000_000)}`)).toBe(
    `502 ${'no '.repeat(200)}`.slice(0, 300),
  );
});
