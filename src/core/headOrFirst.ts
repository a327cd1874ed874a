const FIRST = 1001;

/** "head:frame" of somebody who may not have chosen a head yet. */
export function headOrFirst(who = ''): string {
  const [head, frame = 0] = who.split(':');
  return Number(head) > 0 ? who : `${FIRST}:${frame}`;
}
