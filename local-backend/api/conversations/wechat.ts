import { characterFor } from '../../records/characters.ts';
import { bindingView, bindWechat, unbindWechat } from '../../records/wechat.ts';
import { userRoutes } from '../../server/router.ts';

export const wechatRoutes = userRoutes({
  'GET /characters/:id/wechat-binding': ({ user, params }) => ({ wechatBinding: bindingView(user.id, params.id) }),
  'POST /characters/:id/wechat-binding': ({ user, params, body }) => {
    bindWechat(user.id, characterFor(user, params.id).id, body['forceRefresh'] === true);
    return { wechatBinding: bindingView(user.id, params.id) };
  },
  'DELETE /characters/:id/wechat-binding': ({ user, params }) => unbindWechat(user.id, params.id),
});
