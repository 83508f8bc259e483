import { randomUUID } from 'node:crypto';
import { identityCardThemes } from '../../demo/cardThemes.ts';
import { announcements } from '../../records/announcements.ts';
import { say } from '../../server/context.ts';
import { isRecord, text } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { openRoutes, userRoutes } from '../../server/router.ts';
import { collection } from '../../server/store.ts';

/** A visitor's way through a campaign. */
const plays = collection<{ id: string; slug: string; input: unknown; generatedDraft: unknown }>('plays');
const campaigns = ['wechat-buddy'];

export const siteRoutes = openRoutes({
  'POST /v1/analytics/track': ({ body }) => ({ accepted: Array.isArray(body['events']) ? body['events'].length : 0 }),

  'GET /app/version-check': () => ({ updateAvailable: false, release: null }),

  'GET /v1/identity-card-themes': () => ({ themes: identityCardThemes }),

  'GET /testing/wechat-qr-preview': ({ query }) => {
    const label = text(query['nickname']).replace(/[<>&]/g, '');
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="#fff"/><text x="100" y="105" text-anchor="middle">${label}</text></svg>`;
    return { imageUrl: `data:image/svg+xml,${encodeURIComponent(picture)}` };
  },

  'GET /v1/marketing-plays/:slug': ({ params }) =>
    campaigns.includes(params.slug)
      ? { page: { slug: params.slug } }
      : refuse(404, 'NOT_FOUND', '活动不存在或未发布。'),
  'POST /v1/marketing-plays/:slug/sessions': ({ params }) => {
    if (!campaigns.includes(params.slug)) return refuse(404, 'NOT_FOUND', '活动不存在或未发布。');
    return { session: plays.put({ id: randomUUID(), slug: params.slug, input: {}, generatedDraft: null }) };
  },
  'PATCH /v1/marketing-play-sessions/:id/input': ({ params, body }) => ({
    session: plays.patch(params.id, { input: body }),
  }),
  'POST /v1/marketing-play-sessions/:id/generate-character': ({ params }) => ({ session: draftFrom(params.id) }),
  'POST /v1/marketing-play-sessions/:id/refine-character': ({ params }) => ({ session: draftFrom(params.id) }),
});

/** The character that follows from what the visitor has entered. */
function draftFrom(sessionId: string) {
  const { input } = plays.need(sessionId);
  const { characterName, relationship, background, soulmateProfile } = isRecord(input) ? input : {};
  const generatedDraft = {
    name: characterName,
    relationshipPrompt: relationship,
    settingPrompt: background,
    soulmateProfile,
  };
  return plays.patch(sessionId, { generatedDraft });
}

export const newsRoutes = userRoutes({
  /** What was said before somebody came is no news to them. */
  'GET /app/announcements/active': ({ user }) => ({
    announcements: announcements
      .all()
      .filter(({ isActive, createdAt }) => isActive && createdAt > user.createdAt)
      .map(({ title, summary, highlights, linkLabel, ...rest }) => ({
        ...rest,
        title: say(title),
        highlights: highlights.map(say),
        ...(summary && { summary: say(summary) }),
        ...(linkLabel && { linkLabel: say(linkLabel) }),
      })),
  }),

  'POST /v1/admin/wechat-share/ticket': () => refuse(409, 'WECHAT_NOT_CONFIGURED', '没有配置微信分享'),
});
