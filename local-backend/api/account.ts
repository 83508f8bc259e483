import { ownUser, users } from '../records/users.ts';
import { userRoutes } from '../server/router.ts';

export const accountRoutes = userRoutes({
  'GET /users/me': ({ user }) => ownUser(user),
  'PATCH /users/me': ({ user, body }) => ownUser(users.patch(user.id, { ...body })),
});
