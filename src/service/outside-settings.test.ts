import { expect, it } from 'vitest';
import { readOutsideSettings, siteAddressOf } from './outside-settings.ts';

const SITE_URL = 'https://kelan.example.cn';
const MAIL_FROM = '课岚网 <kelan@school.cn>';
const GATEWAY = 'https://sms.school.cn/send?key=a+b/c%26d#e=&mobile={phone}&content=【课岚网】{text}';

it('takes keys and passwords with any characters as they stand', () => {
  const cloud = readOutsideSettings({
    SMS_URL: 'aliyun://LTAI5:p@ss:/?#%+w@dysmsapi.aliyuncs.com?sign=课岚网&code=SMS_1',
  }).sms;
  expect(cloud).toMatchObject({ keyId: 'LTAI5', secret: 'p@ss:/?#%+w', host: 'dysmsapi.aliyuncs.com', sign: '课岚网' });
  expect(cloud).toMatchObject({ code: 'SMS_1', notice: undefined });

  expect(readOutsideSettings({ SMS_URL: GATEWAY }).sms).toMatchObject({
    address: 'https://sms.school.cn/send',
    form: [
      ['key', 'a+b/c&d#e='],
      ['mobile', '{phone}'],
      ['content', '【课岚网】{text}'],
    ],
  });

  const mail = { MAIL_URL: 'smtp://lin@school.cn@smtp.school.cn', MAIL_FROM, MAIL_PASSWORD: ' a:b@c%20# ', SITE_URL };
  expect(readOutsideSettings(mail).mail).toEqual({
    host: 'smtp.school.cn',
    port: 587,
    secure: false,
    from: { name: '课岚网', address: 'kelan@school.cn' },
    user: 'lin@school.cn',
    password: ' a:b@c%20# ',
  });
});

const MAIL_URL = 'smtps://smtp.school.cn:465';
const WECHAT_APP = 'wx12:TOPSECRET';

it.each<[names: string, environment: NodeJS.ProcessEnv]>([
  ['SMS_URL', { SMS_URL: 'sms.school.cn/TOPSECRET' }],
  ['SMS_URL code', { SMS_URL: 'aliyun://ID:TOPSECRET@dysmsapi.aliyuncs.com?sign=课岚网' }],
  ['SMS_URL app', { SMS_URL: 'tencent://ID:TOPSECRET@sms.tencentcloudapi.com?sign=课岚网&code=1' }],
  ['SMS_URL {text}', { SMS_URL: 'http://10.0.0.8/send?key=TOPSECRET&mobile={phone}' }],
  ['SMS_ACCEPTED SMS_URL', { SMS_ACCEPTED: 'TOPSECRET' }],
  ['MAIL_URL', { MAIL_URL: 'smtp.school.cn', MAIL_FROM, SITE_URL }],
  ['MAIL_URL MAIL_PASSWORD', { MAIL_URL: 'smtps://lin:TOPSECRET@smtp.school.cn', MAIL_FROM, SITE_URL }],
  ['MAIL_URL MAIL_FROM', { MAIL_URL, SITE_URL }],
  ['MAIL_FROM', { MAIL_URL, MAIL_FROM: 'TOPSECRET', SITE_URL }],
  ['MAIL_PASSWORD MAIL_URL', { MAIL_PASSWORD: 'TOPSECRET' }],
  ['MAIL_URL SITE_URL', { MAIL_URL, MAIL_FROM }],
  ['SITE_URL', { MAIL_URL, MAIL_FROM, SITE_URL: 'kelan.example.cn' }],
  ['WECHAT_APP', { WECHAT_APP: 'TOPSECRET', SITE_URL }],
  ['WECHAT_APP SITE_URL', { WECHAT_APP }],
  ['WECHAT_APP SITE_URL https', { WECHAT_APP, SITE_URL: 'http://kelan.example.cn' }],
  ['PLATFORMS_URL', { PLATFORMS_URL: 'http://10.0.0.8:4199' }],
  ['PLATFORMS_URL', { PLATFORMS_URL: 'http://127.0.0.1:4199@TOPSECRET.cn' }],
])('refuses the start with a line about %s, without its value', (names, environment) => {
  const read = () => readOutsideSettings(environment);
  for (const name of names.split(' ')) expect(read).toThrow(name);
  expect(read).not.toThrow(/TOPSECRET|\n/);
});

it('takes the address of the workbench from any of its pages', () => {
  expect(siteAddressOf({ SITE_URL: ' https://Kelan.example.cn:8443/workbench/?tab=1#top' })).toBe(
    'https://kelan.example.cn:8443',
  );
});

it('lets WeChat do without https in a trial', () => {
  const trial = { WECHAT_APP, SITE_URL: 'http://127.0.0.1:4173', PLATFORMS_URL: 'http://127.0.0.1:4199/' };
  expect(readOutsideSettings(trial)).toMatchObject({
    wechatApp: { id: 'wx12', secret: 'TOPSECRET' },
    platformsUrl: 'http://127.0.0.1:4199',
  });
});
