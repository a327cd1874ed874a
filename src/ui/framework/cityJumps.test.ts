/*
 * Runs the three jumps against a fake world and checks where the map went and which panels were
 * shown. `world` replaces the city data for each step, while the other fakes are installed once
 * and write to `went` and `shown`. The jumps pick a random city, so each world leaves at most one
 * candidate and the results stay fixed.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { Callback } from '../../engine/Callback';
import { startHeadless } from '../../engine/testing/headless';
import { toAttackedCity, toCityAtWar, toFreeCity } from './cityJumps';
import { partOf } from '../../core/testing/partOf';

let went: number[];
let shown: [number, { okHandler: Callback; cancelHandler: Callback }][];

/**
 * Creates cities by id. Each entry lists the differences from a small city of another legion, in which the player has
 * won all stages.
 */
const world = (cities: Record<number, { open?: boolean } & Record<string, unknown>>) => {
  // Reversed because integer keys are listed in ascending order: the map then starts with the
  // highest id, and the jumps must sort the cities themselves.
  ManageBasis.CityData = {
    m_mapCity: new Map(
      Object.entries(cities)
        .reverse()
        .map(([id, more]) => [
          Number(id),
          {
            m_nCityID: Number(id),
            m_nMyType: 0,
            m_nState: 0,
            m_nWarType: 0,
            getCityType: () => 1,
            isDemonArmy: () => !!more.demon,
            isMyLegion: () => !!more.mine,
            isProtection: () => false,
            ...more,
          },
        ]),
    ),
  } as never;
  ManageBasis.classes.WorldMapData = partOf({ getCityIsClearance: (id: number) => !cities[id].open });
};

beforeAll(() => {
  startHeadless();
  TemplateReader.useTables({});
  ManageBasis.CharData = partOf({ time: 1 });
  // `getPanelUIParam` has to return an object, since `toCityAtWar` shows no dialog without one.
  ManageBasis.PanelManage = {
    getPanelUIParam: () => new ComPublicData(),
    showPanel: (id: number, record: never) => shown.push([id, record]),
  } as never;
  ManageBasis.WorldMap = partOf({ MapMoveToCity: (id: number) => went.push(id) });
});

// The fakes read these variables when called, so new arrays reach them too.
beforeEach(() => {
  went = [];
  shown = [];
});

// City 4 is not cleared, which rules out city 5 behind it. Only 3 remains, as 1 belongs to the
// player.
it('moves to a city that can be attacked, otherwise to city 2 or to a city at war', () => {
  world({ 1: { mine: true }, 3: {}, 4: { open: true }, 5: {} });
  toFreeCity();
  world({ 1: { mine: true }, 4: { open: true }, 5: {} });
  toFreeCity();
  world({ 1: { mine: true, m_nState: 3, m_nWarType: 1 } });
  toFreeCity(false);
  expect([went, shown]).toEqual([[3, 2, 1], []]);
});

// Declining and finding no city both run `otherwise`, hence 2 calls but one message box.
it('asks whether to help a city under attack', () => {
  let otherwise = 0;
  world({ 1: {}, 7: { demon: true } });
  toAttackedCity(() => otherwise++);
  shown[0][1].okHandler.run();
  shown[0][1].cancelHandler.run();
  world({ 1: {} });
  toAttackedCity(() => otherwise++);
  expect([went, otherwise, shown.length]).toEqual([[7], 2, 1]);
});

// City 7 is left out because the player already attacks it.
it('tells the player that no city is at war, then moves to another city', () => {
  world({ 6: {}, 7: { m_nMyType: 1 } });
  toCityAtWar();
  expect([shown[0][0], went]).toEqual([PanelManageIdx.GUIDE_DIALOG_TALK, [6]]);
});
