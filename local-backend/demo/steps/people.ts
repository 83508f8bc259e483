import * as v from 'valibot';
import { inviteChannels, inviteCodes } from '../../records/invites.ts';
import { timeText } from '../../server/context.ts';
import { users } from '../../server/users.ts';
import { demoList, demoTime } from '../read.ts';
import { sampleUsers } from '../sampleUsers.ts';

/** The only sample user who can sign in. */
const SUPER_ADMIN = 'lan';

const Channel = v.object({ id: v.string(), name: v.string(), color: v.string() });
const Code = v.object({
  id: v.string(),
  code: v.string(),
  channelId: v.nullable(v.string()),
  status: v.picklist(['active', 'used', 'expired', 'revoked']),
  maxUses: v.number(),
  remark: v.nullable(v.string()),
  createdBy: v.string(),
  createdAt: demoTime,
});

/** The sample users, and the invites that brought them. */
export function loadPeople(): void {
  for (const channel of demoList('operations', 'inviteChannels', Channel)) inviteChannels.put(channel);
  for (const code of demoList('operations', 'inviteCodes', Code)) inviteCodes.put(code);
  for (const sample of sampleUsers()) {
    const { userHandle, nickname, gender, role, createdAt } = sample;
    const email = `${userHandle}@vesk.test`;
    if (users.find((user) => user.email === email)) continue;
    users.put({
      id: userHandle,
      userHandle,
      nickname,
      gender,
      role,
      email,
      createdAt,
      interestTags: sample.contentDirections,
      gate:
        sample.habit === 'once'
          ? { action: 'force_form', stage: 'form' }
          : { action: 'allow_pass', stage: 'completed' },
      ...(sample.inviteCode && { usedInviteCode: sample.inviteCode }),
      ...(sample.status === 'SUSPENDED' && { suspension: { reason: '发布广告', at: timeText() } }),
      ...(userHandle === SUPER_ADMIN && { demo: true }),
    });
  }
}
