import { randomUUID } from 'node:crypto';
import { filled, text } from '../server/read.ts';
import { timeText } from '../server/context.ts';
import { refuse } from '../server/refusal.ts';
import { openRoutes } from '../server/router.ts';
import { hashPassword, isPassword } from '../server/secrets.ts';
import { refresh, sessions, signIn } from '../server/sessions.ts';
import { users, type User } from '../records/users.ts';

const MIN_PASSWORD = 8;

export const checkPasswordLength = (password: string): string =>
  password.length >= MIN_PASSWORD ? password : refuse(400, 'PASSWORD_TOO_SHORT', '密码至少 8 位');

/** The user with this e-mail address or phone number. */
export const findAccount = (email?: string, phone?: string): User | undefined =>
  users.find((user) => (email ? user.email === email.toLowerCase() : phone !== undefined && user.phone === phone));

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

export const authRoutes = openRoutes({
  'GET /auth/capabilities': () => ({
    login: { wechat: false, mobileOneTap: true },
    providers: { mobileOneTap: { provider: 'mock' } },
    register: { emailVerificationRequired: false, phoneVerificationRequired: true },
  }),

  'POST /auth/login': async ({ body }) => {
    const user = findAccount(filled(body['email']), filled(body['phone']));
    const isRight = await isPassword(text(body['password']), user?.passwordHash);
    return user && isRight ? signIn(user) : refuse(401, 'INVALID_CREDENTIALS', '账号或密码错误');
  },

  'POST /auth/register': async ({ body }) => {
    const email = filled(body['email'])?.toLowerCase();
    const phone = filled(body['phone']);
    if (!email && !phone) return refuse(400, 'ACCOUNT_MISSING', '请输入手机号或邮箱');
    if (findAccount(email, phone)) return refuse(409, 'ACCOUNT_TAKEN', '该账号已注册');
    const passwordHash = await hashPassword(checkPasswordLength(text(body['password'])));
    return signIn(createUser({ ...(email && { email }), ...(phone && { phone }), passwordHash }));
  },

  'POST /auth/refresh': ({ body }) => refresh(text(body['refreshToken'])),

  'POST /auth/logout': ({ caller }) => {
    if (caller.kind === 'user') sessions.delete(caller.session.id);
  },
});
