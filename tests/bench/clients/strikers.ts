import { Session } from '../sessions';

// This script simulates players who attack the world boss. The measurement starts it in a separate process: node
// --import tsx tests/bench/clients/strikers.ts PORT

const PLAYERS = Number(process.env.STRIKERS);
const SECONDS = Number(process.env.SECONDS);
/** Players can attack every thirty seconds. One more second is needed, because the server counts whole seconds. */
const ATTACK_MS = 31_000;
const ATTACK = 'ProtoWorldBoss_WorldBossAttackReq';

interface Attack {
  playerUid: unknown;
  bossDamage: unknown;
  totalDamage: unknown;
}

const attacks = new Map<string, { first: number; last: number; seen: number; damage: number }>();
const recordAttack = (name: string, body: unknown) => {
  if (name !== ATTACK) return;
  const { playerUid, bossDamage, totalDamage } = body as Attack;
  const key = `${String(playerUid)}:${String(totalDamage)}`;
  const now = performance.now();
  const blow = attacks.get(key) ?? { first: now, last: now, seen: 0, damage: Number(bossDamage) };
  attacks.set(key, Object.assign(blow, { last: now, seen: blow.seen + 1 }));
};

const sessions: Session[] = [];
for (let i = 0; i < PLAYERS; i++) {
  const session = await Session.start(Number(process.argv[2]), `striker${i}`, []);
  session.onMessage = recordAttack;
  session.send('ProtoWorldBoss_WorldBossGetIntoReq');
  sessions.push(session);
}
console.log('all are there');
await new Promise((resolve) => process.stdin.once('data', resolve));
const end = performance.now() + SECONDS * 1000;
for (const [i, session] of sessions.entries()) {
  const strike = (request: 'ProtoWorldBoss_WorldBossAttackReq' | 'ProtoWorldBoss_WorldBossRevivePlayerReq') => {
    if (performance.now() > end) return;
    session.send(request);
    setTimeout(strike, ATTACK_MS, 'ProtoWorldBoss_WorldBossRevivePlayerReq');
  };
  setTimeout(strike, (i * ATTACK_MS) / PLAYERS, ATTACK);
}
await new Promise((resolve) => setTimeout(resolve, SECONDS * 1000 + 2000));
const all = [...attacks.values()];
const spread = all.map(({ first, last }) => last - first).sort((a, b) => a - b);
const at = (share: number) => spread[Math.floor((spread.length - 1) * share)] ?? 0;
console.log(
  JSON.stringify({
    strikes: all.length,
    damage: all.reduce((sum, { damage }) => sum + damage, 0),
    spread: [at(0.5), at(0.99), at(1)],
    missing: all.filter(({ seen }) => seen < PLAYERS).length,
  }),
);
