import type { AccountSecurity, PublicUserAnswer, UserSearchHit } from '#core/api/account.ts';
import { characters } from '../../records/characters.ts';
import { pictureUrl } from '../../records/files.ts';
import { friendshipStatus } from '../../records/friendships.ts';
import { avatarOf, ownUser, publicUser, users, type User } from '../../records/users.ts';
import { say } from '../../server/context.ts';
import { sendCode, takeCode } from '../../server/codes.ts';
import { filled, isRecord, pick, text, type Loose } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { hashPassword, isPassword } from '../../server/secrets.ts';
import { agreeOnWechat, checkedPassword, findAccount, takeWechatCode } from '../auth/auth.ts';

const masked = (value = ''): string | null => value.replace(/(?<=^..).*(?=@)|(?<=^.{3}).*(?=.{4}$)/, '****') || null;

const securityOf = (user: User): AccountSecurity => ({
  phone: { masked: masked(user.phone) },
  email: { masked: masked(user.email) },
  wechat: { bound: user.wechatId !== undefined },
  password: { hasPassword: user.passwordHash !== undefined },
});

function bind(user: User, account: { email: string } | { phone: string }): AccountSecurity {
  const holder = findAccount(account);
  if (holder && holder.id !== user.id) return refuse(409, 'ACCOUNT_TAKEN', '该账号已被其他用户绑定');
  return securityOf(users.patch(user.id, account));
}

async function setPassword(user: User, password: string): Promise<AccountSecurity> {
  const passwordHash = await hashPassword(checkedPassword(password));
  return securityOf(users.patch(user.id, { passwordHash, demo: false }));
}

const resetTarget = ({ phone, email }: User): string =>
  phone ?? email ?? refuse(400, 'NO_CONTACT', '请先绑定手机号或邮箱');

/** An avatar from one uploaded file, or from one for each size. */
export function avatarFrom(user: User, body: Loose): ReturnType<typeof avatarOf> {
  if (!isRecord(body['variants'])) return avatarOf(pictureUrl(user, body['fileId']) ?? '');
  const { tinyFileId, smallFileId, mediumFileId } = body['variants'];
  const [tiny, small, medium] = [tinyFileId, smallFileId, mediumFileId].map((id) => pictureUrl(user, id) ?? '');
  const whole = avatarOf(medium ?? '');
  return {
    ...whole,
    avatarVariants: {
      ...whole.avatarVariants,
      tiny: { url: tiny ?? '', width: 56, height: 56 },
      small: { url: small ?? '', width: 128, height: 128 },
    },
  };
}

const profileFields = [
  'nickname',
  'gender',
  'interestTags',
  'profilePersona',
  'defaultStrangerChatPolicy',
  'aiAutoFriendRequestEnabled',
  'timezone',
  'chatBackgroundFileIdMobile',
  'chatBackgroundFileIdDesktop',
  'chatBackgroundBlurMobile',
  'chatBackgroundBlurDesktop',
] as const;

export const accountRoutes = userRoutes({
  'GET /users/me': ({ user }) => ownUser(user),

  'PATCH /users/me': ({ user, body }) => {
    const changes = pick<User, (typeof profileFields)[number]>(body, profileFields);
    const { chatBackgroundFileIdMobile: mobile, chatBackgroundFileIdDesktop: desktop } = changes;
    return ownUser(
      users.patch(user.id, {
        ...changes,
        ...(mobile !== undefined && { chatBackgroundUrlMobile: pictureUrl(user, mobile) }),
        ...(desktop !== undefined && { chatBackgroundUrlDesktop: pictureUrl(user, desktop) }),
        ...('coverFileId' in body && { coverImageUrl: pictureUrl(user, body['coverFileId']) }),
      }),
    );
  },

  'POST /users/me/avatar': ({ user, body }) => ownUser(users.patch(user.id, avatarFrom(user, body))),
  'GET /users/me/assets': () => ({ assets: [] }),
  'GET /users/me/desk-layout': () => ({ items: [] }),

  'GET /users/search': ({ user, query }): { users: UserSearchHit[] } => {
    const wanted = filled(query['q'])?.toLowerCase();
    const found = users
      .all()
      .filter(({ userHandle, nickname, phone, email }) =>
        [userHandle?.toLowerCase(), say(nickname).toLowerCase(), phone, email?.toLowerCase()].includes(wanted),
      );
    return { users: found.map((each) => ({ ...publicUser(each), friendshipStatus: statusOf(user, each) })) };
  },

  'GET /users/:id/profile': ({ user, params }): PublicUserAnswer => {
    const other = users.need(params.id);
    const status = statusOf(user, other);
    const created = characters.all().filter(({ ownerId }) => ownerId === other.id);
    return {
      user: {
        ...publicUser(other),
        gender: other.gender ?? 'unspecified',
        profilePersona: say(other.profilePersona ?? ''),
        interestTags: other.interestTags ?? [],
        creatorAssets: { createdRoleCount: created.length },
        isSelf: status === 'self',
        friendshipStatus: status,
      },
      relation: { kind: 'user', status: status === 'none' ? 'stranger' : status },
    };
  },

  'GET /account/security': ({ user }) => securityOf(user),
  'POST /account/bind-phone/send-code': ({ body }) => sendCode('bind', text(body['phone'])),
  'POST /account/bind-phone/confirm': ({ user, body }) => {
    const phone = text(body['phone']);
    takeCode('bind', phone, text(body['verificationCode']));
    return bind(user, { phone });
  },
  'POST /account/bind-email/send-code': ({ body }) => sendCode('bind', text(body['email']).toLowerCase()),
  'POST /account/bind-email/confirm': ({ user, body }) => {
    const email = text(body['email']).toLowerCase();
    takeCode('bind', email, text(body['verificationCode']));
    return bind(user, { email });
  },

  'POST /account/password/set': async ({ user, body }) => {
    const isAllowed = !user.passwordHash || (await isPassword(text(body['currentPassword']), user.passwordHash));
    return isAllowed ? setPassword(user, text(body['newPassword'])) : refuse(400, 'WRONG_PASSWORD', '当前密码不正确');
  },
  'POST /account/password/reset/send-code': ({ user }) => sendCode('reset', resetTarget(user)),
  'POST /account/password/reset/confirm': ({ user, body }) => {
    checkedPassword(text(body['newPassword']));
    takeCode('reset', resetTarget(user), text(body['verificationCode']));
    return setPassword(user, text(body['newPassword']));
  },

  'GET /account/wechat/bind-authorize-url': () => {
    const { code, state } = agreeOnWechat();
    return { authorizeUrl: `/wechat/callback?${new URLSearchParams({ code, state }).toString()}` };
  },
  'POST /account/wechat/bind-callback': ({ user, body }) => {
    const wechatId = takeWechatCode(body);
    if (users.find((each) => each.wechatId === wechatId)) return refuse(409, 'WECHAT_TAKEN', '该微信已绑定其他账号');
    return securityOf(users.patch(user.id, { wechatId }));
  },
});

function statusOf(user: User, other: User): NonNullable<UserSearchHit['friendshipStatus']> {
  return user.id === other.id
    ? 'self'
    : friendshipStatus({ kind: 'user', id: user.id }, { kind: 'user', id: other.id });
}
