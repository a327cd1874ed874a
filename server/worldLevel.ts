/** What the whole server has grown to; rewards rise with it. */
export const WORLD_LEVEL = 20;
