import { Session } from '../sessions';

// A process of its own: node --import tsx tests/bench/clients/strikers.ts PORT

const STRIKERS = Number(process.env.STRIKERS);
const SECONDS = Number(process.env.SECONDS);
/** He can strike again every thirty seconds; the server counts whole ones. */
const PAUSE = 31_000;
const ATTACK = 'ProtoWorldBoss_WorldBossAttackReq';

interface Blow {
  playerUid: unknown;
  bossDamage: unknown;
  totalDamage: unknown;
}

const blows = new Map<string, { first: number; last: number; seen: number; damage: number }>();
const hear = (name: string, body: unknown) => {
  if (name !== ATTACK) return;
  const { playerUid, bossDamage, totalDamage } = body as Blow;
  const key = `${String(playerUid)}:${String(totalDamage)}`;
  const now = performance.now();
  const blow = blows.get(key) ?? { first: now, last: now, seen: 0, damage: Number(bossDamage) };
  blows.set(key, Object.assign(blow, { last: now, seen: blow.seen + 1 }));
};

const sessions: Session[] = [];
for (let i = 0; i < STRIKERS; i++) {
  const session = await Session.start(Number(process.argv[2]), `striker${i}`, []);
  session.hear = hear;
  session.ask('ProtoWorldBoss_WorldBossGetIntoReq');
  sessions.push(session);
}
console.log('all are there');
await new Promise((resolve) => process.stdin.once('data', resolve));
const end = performance.now() + SECONDS * 1000;
for (const [i, session] of sessions.entries()) {
  const strike = (request: 'ProtoWorldBoss_WorldBossAttackReq' | 'ProtoWorldBoss_WorldBossRevivePlayerReq') => {
    if (performance.now() > end) return;
    session.ask(request);
    setTimeout(strike, PAUSE, 'ProtoWorldBoss_WorldBossRevivePlayerReq');
  };
  setTimeout(strike, (i * PAUSE) / STRIKERS, ATTACK);
}
await new Promise((resolve) => setTimeout(resolve, SECONDS * 1000 + 2000));
const all = [...blows.values()];
const spread = all.map(({ first, last }) => last - first).sort((a, b) => a - b);
const at = (share: number) => spread[Math.floor((spread.length - 1) * share)] ?? 0;
console.log(
  JSON.stringify({
    strikes: all.length,
    damage: all.reduce((sum, { damage }) => sum + damage, 0),
    spread: [at(0.5), at(0.99), at(1)],
    missing: all.filter(({ seen }) => seen < STRIKERS).length,
  }),
);
