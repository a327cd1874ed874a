import { DAY } from '../../../src/core/day';
import { SysGameConfig } from '../../../src/core/SysGameConfig';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { MinisterData } from '../../../src/court/MinisterData';
import { MinisterLogic } from '../../../src/court/MinisterLogic';
import { GodHeroLogic } from '../../../src/events/GodHeroLogic';
import { ServerMissionLogic } from '../../../src/events/ServerMissionLogic';
import { CharData } from '../../../src/player/CharData';
import { TaskLogic } from '../../../src/tasks/TaskLogic';
import type { PanelSamples } from '../panels';
import { startActivity } from './activities';
import { counterattack } from './events';
import { field } from './field';
import { heroes } from './heroes';

const task = (mId: number, progress: number, totalProgress: number, status: number) => ({
  mId,
  status,
  bindIds: [],
  progress: BigInt(progress),
  totalProgress: BigInt(totalProgress),
});
const byId = (tasks: ReturnType<typeof task>[]) => ({
  missionData: Object.fromEntries(tasks.map((one) => [one.mId, one])),
});

/** The missions of the chapter `current`, which began a day ago. All earlier chapters are finished. */
function chapter(current: number): void {
  heroes();
  SysGameConfig.GUIDE_ONGOING = false;
  startActivity(95, {}, {});
  const now = CharData.getCurServerTime();
  const startOf = (id: number) => BigInt(Math.floor(now + (3 * (id - current) - 1) * DAY)) * 1000n;
  ServerMissionLogic.recvActivityEpicTaskGetResp({
    tasks: [1, 2, 3, 4, 5].map((id) => ({ tp: 100 + id, start: startOf(id), end: startOf(id + 1) })),
  });
  TaskLogic.recvGetInfo({
    allMissionData: {
      3: byId(
        TemplateReader.getTemplateArray(TemplateReader.CITY_REWARDS).map(({ id }) =>
          task(id, Number(id < 5), 1, id < 4 ? 2 : Number(id === 4)),
        ),
      ),
      4: byId([
        task(101, 7431, 10_000, 0),
        task(102, 10, 10, 1),
        task(201, 2310, 6000, 0),
        task(202, 6, 6, 2),
        task(301, 182_400, 400_000, 0),
        task(401, 2, 6, 0),
        task(501, 1, 3, 0),
      ]),
    },
    activeNum: 0,
    activeReward: '',
    tempActiveRewards: {},
    lastResetTime: 0,
    chapterReward: [0, 0, 0, 0, 0],
  });
}

const on = (current: number) => () => {
  chapter(current);
  return { tab: current - 1 };
};

export const panels: PanelSamples = {
  SERVER_MISSION: on(1),
  'SERVER_MISSION.legions': on(2),
  'SERVER_MISSION.counterattack'() {
    counterattack()();
    return on(3)();
  },
  'SERVER_MISSION.counterattack-over'() {
    counterattack(1)();
    return on(3)();
  },
  'SERVER_MISSION.legends'() {
    const record = on(4)();
    field();
    const hero = (elementId: number, godHeroName: string, at: string, godHeroState: number) => ({
      elementId,
      godHeroName,
      godHeroState,
      godHeroCoordinateStr: at,
      godHeroTime: 0n,
      receivePlayerUids: [],
    });
    GodHeroLogic.initData({
      godHeroType: 1,
      godHeroInfo: [
        hero(6001, 'Rashad', '40_160', 0),
        hero(6002, 'Tsehay', '60_190', 4567),
        hero(6003, 'Ryong', '52_240', 10_000),
      ],
    });
    return record;
  },
  'SERVER_MISSION.throne'() {
    MinisterLogic.inst.m_mapData.set(
      1,
      Object.assign(new MinisterData(), { playerUID: 7, playerName: 'Ysolde', playerHeadInfo: '1203:0' }),
    );
    return on(5)();
  },
  'SERVER_MISSION.throne-later'() {
    counterattack(1, 1)();
    return { ...on(5)(), tab: 1 };
  },
  SERVER_MISSION_POP: on(2),
};
