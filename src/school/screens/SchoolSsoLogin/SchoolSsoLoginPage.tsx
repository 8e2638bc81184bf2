/*
 * Leads staff to their school's sign-in: without a school in the path it asks for the address, and
 * with one it lists the sources the school offers. `AddressForm` only checks the spelling and
 * navigates, while `ProviderChoice` reads the list and so finds out what the school has. Choosing
 * a source leaves the page by an ordinary link.
 */
import { type FormEvent, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { clearSelectedContext } from '#core/request/request-context.ts';
import { Brand } from '#shell/frame/Brand.tsx';
import { listOrganizationSsoProviders, signOnStart } from '../../client/school-admin-api.ts';
import { ssoProviderKindLabels } from '../../model/school-admin-model.ts';

/**
 * The later key wins: OIDC gets a name that staff understand, and the other kinds keep the label
 * of the admin page.
 */
const ssoLoginKindLabels = { ...ssoProviderKindLabels, OIDC: '统一身份认证' };

/** Begins outside the workbench, where nobody is signed in yet: staff name their school and choose where to sign in. */
export default function SchoolSsoLoginEntry() {
  // A missing parameter becomes an empty string, and that alone decides between form and list
  // below.
  const { organizationSlug = '' } = useParams();
  return (
    <main className="grid min-h-dvh place-content-center gap-6 py-12 max-md:grid-cols-1">
      <div className="flex items-center justify-between gap-4 max-md:px-4">
        <Brand subtitle="学校统一登录" />
        {/* Who is signed in there is asked anew. */}
        <a href="/workbench/" className="text-primary text-small">
          返回工作台
        </a>
      </div>
      <Sheet className="w-[400px] p-6 max-md:w-full">
        <h1 className="font-semibold text-dialog text-ink">登录学校工作区</h1>
        <p className="mt-1 mb-5 text-small">
          {organizationSlug ? '请选择学校已启用的认证方式' : '请输入学校地址，继续使用统一登录'}
        </p>
        {organizationSlug ? <ProviderChoice slug={organizationSlug} /> : <AddressForm />}
        <p className="mt-5 border-line border-t pt-4 text-note">
          {organizationSlug
            ? '仅已被学校邀请或已同步的成员可以完成首次登录。外部身份不会自动合并已有账号。'
            : '使用学校统一登录不会覆盖已有账号；首次登录仍需通过学校邀请或目录同步准入。'}
        </p>
      </Sheet>
    </main>
  );
}

/**
 * One to 100 characters, small letters, digits and hyphens, with no hyphen at the start: 'a-1'
 * passes, '-a' and an empty string do not.
 */
const SCHOOL_ADDRESS = /^[a-z0-9][a-z0-9-]{0,99}$/;

function AddressForm() {
  const [address, setAddress] = useState('');
  const [error, setError] = useState('');
  const navigate = useNavigate();

  function submit(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // ' My-School ' becomes 'my-school' before the test, so capitals and stray blanks are no
    // error.
    const slug = address.trim().toLowerCase();
    // Only the form of the address is tested here. Whether such a school exists shows when its
    // sources are read.
    if (SCHOOL_ADDRESS.test(slug)) navigate(`/sso/${encodeURIComponent(slug)}`);
    else setError('请输入学校管理员提供的有效地址。');
  }

  return (
    <form noValidate onSubmit={submit} className="grid gap-3">
      <Field label="学校地址" error={error}>
        <TextInput
          value={address}
          onChange={({ target }) => {
            setAddress(target.value);
            // The complaint concerned the former text and goes with the first change to it.
            setError('');
          }}
          placeholder="例如：your-school"
          autoComplete="organization"
          autoCapitalize="none"
          spellCheck={false}
        />
      </Field>
      <Button type="submit" block>
        继续
      </Button>
      <p className="text-ink-3 text-note">学校地址由学校管理员提供，不是邮箱或手机号。</p>
    </form>
  );
}

function ProviderChoice({ slug }: { slug: string }) {
  // The slug is part of the key, so one school's sources are not taken for another's.
  const { data, isError, error } = useLoad(['sso-login', slug], (signal) => listOrganizationSsoProviders(slug, signal));
  // Comes before the test for data: a first load that failed has no data either and would go on
  // showing the spinner.
  if (isError) {
    const description = messageOf(error, '学校登录入口暂时不可用');
    return <StatusPanel compact tone="error" title="学校登录入口暂时不可用" description={description} />;
  }
  if (!data) {
    return (
      <p aria-busy="true" role="status" className="flex min-h-14 items-center justify-center gap-2 text-small">
        <Spinner />
        正在读取登录方式…
      </p>
    );
  }
  // The school was found to offer nothing, which is an answer and not an error.
  if (data.length === 0) {
    return (
      <StatusPanel
        compact
        title="学校尚未启用统一登录"
        description="请联系学校管理员配置认证源，或返回使用其他登录方式。"
      />
    );
  }
  // These are plain links and not the router's, because signing in leaves the application. The
  // selected context is cleared in the click, before the browser follows the link.
  return (
    <ul className="grid gap-2">
      {data.map(({ id, name, providerKind }) => (
        <li key={id} className="grid">
          <a
            href={signOnStart(slug, id)}
            onClick={clearSelectedContext} // who comes back reaches the school alone, whatever she chose here before
            className="flex min-h-14 items-center justify-between gap-3 rounded-control border border-field px-4 py-2 transition-colors hover:bg-sunken"
          >
            <span className="min-w-0">
              <span className="block font-semibold text-ink wrap-anywhere">{name}</span>
              <span className="block text-ink-3 text-note">{ssoLoginKindLabels[providerKind]}</span>
            </span>
            <span className="shrink-0 text-primary text-small">继续</span>
          </a>
        </li>
      ))}
    </ul>
  );
}
