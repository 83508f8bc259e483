/*
 * Fills the feed from the demo lists: topics first, then posts, each followed by its comments.
 * Posts and comments get random ids, so the posts already stored have to go before the samples are
 * written; otherwise another run would add a second copy of each.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { comments, deletePost, posts, topics } from '../../records/posts.ts';
import { timeText } from '../../server/context.ts';
import { demoPrincipal } from '../data.ts';
import { demoList, demoText, demoTime } from '../read.ts';

const DemoPost = v.object({
  author: v.string(),
  at: demoTime,
  visibility: v.optional(v.picklist(['circle', 'public']), 'public'),
  topic: v.optional(v.string()),
  pictures: v.optional(v.array(v.string()), []),
  likes: v.number(),
  likedBy: v.optional(v.array(v.string()), []),
  text: demoText,
  comments: v.optional(v.array(v.object({ from: v.string(), at: demoTime, text: demoText })), []),
});

export function loadFeed(): void {
  const createdAt = timeText();
  const demoTopics = demoList('world', 'topics', v.object({ id: v.string(), name: demoText }));
  // The place in the list, counted from 0, becomes the sort order, so moving a topic in the list
  // moves it here too.
  for (const [sortOrder, { id, name }] of demoTopics.entries()) {
    topics.put({ id, name, slug: id, sortOrder, createdAt, updatedAt: createdAt });
  }

  // Before this step nobody could write a post: those that a folder has are these samples in an older form.
  for (const { id } of posts.all()) deletePost(id);

  for (const demo of demoList('world', 'posts', DemoPost)) {
    const post = posts.put({
      id: randomUUID(),
      author: demoPrincipal(demo.author),
      content: demo.text,
      mediaUrls: demo.pictures.map((file) => `/files/${file}`),
      visibility: demo.visibility,
      topicId: demo.topic,
      likeCount: demo.likes,
      likedBy: demo.likedBy,
      createdAt: demo.at,
    });
    // Comments refer to the id just drawn for their post, so they can be written only after it.
    for (const { from, at, text } of demo.comments) {
      comments.put({ id: randomUUID(), postId: post.id, author: demoPrincipal(from), content: text, createdAt: at });
    }
  }
}
