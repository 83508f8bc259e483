import { randomUUID } from 'node:crypto';
import type { AuthCapabilities } from '#core/api/auth.ts';
import { timeText } from '../../server/context.ts';
import { sendCode, takeCode } from '../../server/codes.ts';
import { filled, text, type Loose } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { openRoutes } from '../../server/router.ts';
import { hashPassword, isPassword, randomToken } from '../../server/secrets.ts';
import { refresh, sessions, signIn } from '../../server/sessions.ts';
import { settings } from '../../server/settings.ts';
import { users, type User } from '../../records/users.ts';

const MIN_PASSWORD = 8;

export const checkedPassword = (password: string): string =>
  password.length >= MIN_PASSWORD ? password : refuse(400, 'PASSWORD_TOO_SHORT', '密码至少 8 位');

/** The e-mail address or phone number that a form names. */
const accountIn = (body: Loose): Pick<User, 'email' | 'phone'> => {
  const email = filled(body['email'])?.toLowerCase();
  const phone = filled(body['phone']);
  if (email) return { email };
  return phone ? { phone } : refuse(400, 'ACCOUNT_MISSING', '请输入手机号或邮箱');
};

export const findAccount = ({ email, phone }: Pick<User, 'email' | 'phone'>): User | undefined =>
  users.find((user) => (email ? user.email === email : user.phone === phone));

export function createUser(fields: Partial<User>): User {
  const id = randomUUID();
  return users.put({
    id,
    role: 'USER',
    nickname: { zh: '新朋友', en: 'New friend' },
    userHandle: `u${id.slice(0, 8)}`,
    gate: { action: 'force_form', stage: 'form' },
    createdAt: timeText(),
    ...fields,
  });
}

/** This service plays WeChat's part, too: the accounts that have agreed to a sign-in, by code and state. */
const agreements = new Map<string, string>();

export function agreeOnWechat(wechatId = randomToken()): { code: string; state: string } {
  const agreement = { code: randomToken(), state: randomToken() };
  agreements.set(`${agreement.code} ${agreement.state}`, wechatId);
  return agreement;
}

/** The WeChat account behind a code; each code is good once. */
export function takeWechatCode(body: Loose): string {
  const key = `${text(body['code'])} ${text(body['state'])}`;
  const wechatId = agreements.get(key) ?? refuse(400, 'WECHAT_CODE_INVALID', '微信授权已失效');
  agreements.delete(key);
  return wechatId;
}

export const authRoutes = openRoutes({
  'GET /auth/capabilities': (): AuthCapabilities => ({
    // WeChat's own widget and the phone's one-tap sign-in have nothing to talk to here.
    login: { wechat: false, mobileOneTap: settings.forTests },
    providers: { mobileOneTap: { provider: 'mock' } },
    register: { emailVerificationRequired: true, phoneVerificationRequired: true },
  }),

  'POST /auth/verification/send': ({ body }) => sendCode(text(body['purpose'], 'login'), text(body['target'])),

  'POST /auth/login': async ({ body }) => {
    const user = findAccount(accountIn(body));
    const isRight = await isPassword(text(body['password']), user?.passwordHash);
    return user && isRight ? signIn(user) : refuse(401, 'INVALID_CREDENTIALS', '账号或密码错误');
  },

  'POST /auth/register': async ({ body }) => {
    const account = accountIn(body);
    const passwordHash = await hashPassword(checkedPassword(text(body['password'])));
    takeCode('register', account.email ?? account.phone ?? '', text(body['verificationCode']));
    if (findAccount(account)) return refuse(409, 'ACCOUNT_TAKEN', '该账号已注册');
    return signIn(createUser({ ...account, passwordHash }));
  },

  'POST /auth/phone-code-login': ({ body }) => {
    const phone = text(body['phone']);
    takeCode('login', phone, text(body['verificationCode']));
    return signIn(findAccount({ phone }) ?? createUser({ phone }));
  },

  'POST /auth/mobile-one-tap/login': ({ body }) => {
    const phone = /^mock:(\d+)$/.exec(text(body['credential']))?.[1];
    if (!phone || !settings.forTests) return refuse(400, 'ONE_TAP_UNAVAILABLE', '手机号一键登录暂不可用');
    return signIn(findAccount({ phone }) ?? createUser({ phone }));
  },

  'GET /auth/wechat/authorize-url': () => ({
    appId: 'local',
    scope: 'snsapi_login',
    redirectUri: '/wechat/callback',
    state: randomToken(),
  }),

  'POST /auth/wechat/callback': ({ body }) => {
    const wechatId = takeWechatCode(body);
    return signIn(users.find((user) => user.wechatId === wechatId) ?? createUser({ wechatId }));
  },

  'POST /auth/refresh': ({ body }) => refresh(text(body['refreshToken'])),

  'POST /auth/logout': ({ caller }) => {
    if (caller.kind === 'user') sessions.delete(caller.session.id);
  },
});
