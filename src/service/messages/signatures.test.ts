import { expect, it } from 'vitest';
import { signForAliyun } from './aliyun.ts';
import { signForTencent } from './tencent.ts';

it('signs as 阿里云 documents it', () => {
  const { signature } = signForAliyun(
    'YourAccessKeySecret',
    { RegionId: 'cn-shanghai', ImageId: 'win2019_1809_x64_dtc_zh-cn_40G_alibase_20230811.vhd' },
    {
      host: 'ecs.cn-shanghai.aliyuncs.com',
      'x-acs-action': 'RunInstances',
      'x-acs-version': '2014-05-26',
      'x-acs-date': '2023-10-26T10:22:32Z',
      'x-acs-signature-nonce': '3156853299f313e23d1673dc12e1703d',
    },
  );
  expect(signature).toBe('06563a9e1b43f5dfe96b81484da74bceab24a1d853912eee15083a6f0f3283c0');
});

it('signs as 腾讯云 checks it', () => {
  const body =
    '{"PhoneNumberSet":["+8613800000001"],"SmsSdkAppId":"1400000000","SignName":"课岚网","TemplateId":"1","TemplateParamSet":["123456","5"]}';
  const { signature } = signForTencent({ host: 'sms.tencentcloudapi.com', secret: 'sec' }, 1767000000, body);
  expect(signature).toBe('f0199d31bec01dcea534b91540b7489e2845e05789eba95286da1bab5ed02349');
});
