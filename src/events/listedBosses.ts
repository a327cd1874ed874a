import { type EventRow, Notice, type ListedEvent, OPEN_NOW, infoBeforeStart } from './eventInfo';
import { splitList } from '../core/splitList';
import { TimeUtil } from '../core/TimeUtil';
import { BossActivityID } from './boss/bossRules';
import { BossState, WorldBossData } from './WorldBossData';

// What the list of events shows for the two bosses.

/** Each of the two bosses comes on its own days of the week. */
export function listedBoss(id: BossActivityID): ListedEvent {
  const isFought = () => {
    const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
    return worldBossOpenId === id && worldBossStatuInfo.state === BossState.FIGHTS;
  };
  return {
    hasNews: () => WorldBossData.inst.isShowRedPoint(id),
    opensAt: (row, now) => (isFought() ? OPEN_NOW : nextBossTime(row, now)),
    info(row, now, isNext) {
      if (isFought()) return { state: Notice.RUNS, text: row.now };
      const start = nextBossTime(row, now);
      return infoBeforeStart(row, { start, now, isNext, todayText: row.today, otherDayText: row.showTime });
    },
  };
}

/** Time at which a boss comes next: always at the same hour, on the earliest of his weekdays. */
function nextBossTime(row: EventRow, now: number): number {
  const hour = Number(row.openTime.split(' ')[2]);
  return Math.min(...weekdaysOf(row).map((weekday) => TimeUtil.getFixedUnixTime2(weekday, hour, now)));
}

/** Days of the week in `openTime`, which is "second minute hour … weekdays" and counts from Sunday = 1. */
export const weekdaysOf = ({ openTime }: EventRow): number[] =>
  splitList(openTime.split(' ')[5]).map((weekday) => Number(weekday) - 1);
