import * as v from 'valibot';
import type { WechatBindingAnswer } from '#core/api/characters.ts';
import { characterFor } from '../../records/characters.ts';
import { bindingView, bindWechat, unbindWechat } from '../../records/wechat.ts';
import { userRoutes } from '../../server/router.ts';

export const wechatRoutes = userRoutes({
  'GET /characters/:id/wechat-binding': ({ user, params }): WechatBindingAnswer => ({
    wechatBinding: bindingView(user.id, params.id),
  }),
  'POST /characters/:id/wechat-binding': ({ user, params, readBody }): WechatBindingAnswer => {
    const { forceRefresh } = readBody(v.object({ forceRefresh: v.optional(v.boolean()) }));
    bindWechat(user.id, characterFor(user, params.id).id, forceRefresh);
    return { wechatBinding: bindingView(user.id, params.id) };
  },
  'DELETE /characters/:id/wechat-binding': ({ user, params }) => unbindWechat(user.id, params.id),
});
