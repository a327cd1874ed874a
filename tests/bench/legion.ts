import { withGame } from './openGame';
import type { Visit } from './page/members';

const FEW = 5;
const MOST = 60;

export const run = (): Promise<string[]> =>
  withGame(async ({ call }) => {
    // The first call compiles the code of the legion window, so its times are not used.
    await call<Visit>('members', 'visit', MOST);
    const few = await call<Visit>('members', 'visit', FEW);
    const many = await call<Visit>('members', 'visit', MOST);
    return [
      `the page of ${MOST} members opens again in ${(many.opens / few.opens).toFixed(2)} of the time that ${FEW} take (${many.opens.toFixed(1)} ms)`,
      `while it scrolls, the longest frame takes ${many.longest.toFixed(1)} ms of script`,
    ];
  });
