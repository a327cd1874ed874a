/*
 * Checks two things that the player sees of marches: whether the buttons window offers an ambush,
 * and how a figure on the map fades when its team hides. `stand` puts marches into the shared
 * `ResouMapData`, and the window and the team layer then read them from there. Nothing is reset
 * between the tests, so they use different march keys.
 */
import { beforeAll, expect, it } from 'vitest';
import { SysGameConfig } from '../core/SysGameConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { World } from '../engine/testing/headless';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { childAt, isShown, loadPanelCode, startPanels, viewOf } from '../ui/framework/testing/panels';
import { decode, encode } from '../proto/codec';
import { CityData } from '../worldmap/CityData';
import { cellCentre } from './grid';
import { MarchStatus } from './MarchingClass';
import { RMap_TeamLayer } from './RMap_TeamLayer';
import { ResouMapData } from './ResouMapData';
import './register';

const { RMAP_MARCHING_FOLLOW_INFO: BUTTONS } = PanelManageIdx;
const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const ME = 7;
const FOE = 9;
const HERE = cellCentre(30, 60);
const AROUND = { x: HERE.x - 500, y: HERE.y - 500, width: 1000, height: 1000 };
const ELSEWHERE = { ...AROUND, x: HERE.x + 5000 };
let world: World;

/**
 * Encodes and decodes the record, so that the march gets its values in the form that a server
 * message has. A `health` of 10,000 is 100 percent.
 */
const stand = (key: string, playerUid: number, status: MarchStatus, health = 10_000) =>
  ResouMapData.setMarchingData([
    decode(
      ROUTE,
      encode(ROUTE, {
        heroUidStr: key,
        playerUid,
        serverId: playerUid,
        marchingStatus: status,
        bloodVolumeRate: String(health),
        startCoordinateInfo: { X: HERE.x, Y: HERE.y },
      }),
    ),
  ]);

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CityData = CityData.inst;
  CharData.m_playerUid = ME;
  SysGameConfig.GUIDE_ONGOING = false;
});

it('only a beaten team cannot hide, whichever was looked at before', () => {
  stand('1,2', ME, MarchStatus.STATIONED);
  stand('3,4', ME, MarchStatus.RETURNS, 0);
  const offersAmbush = (heroUIdsStr: string) => {
    openPanel(BUTTONS, { heroUIdsStr });
    world.advance(50);
    expect(isShown(BUTTONS)).toBe(true);
    return childAt(viewOf(BUTTONS), 'btn_Ambush').effectivelyVisible;
  };
  // The first team is looked at again after the beaten one, because the button must not stay
  // hidden from the previous look.
  expect(['1,2', '3,4', '1,2'].map(offersAmbush)).toEqual([true, false, true]);
});

it('a foe fades when he hides, and whoever comes by later sees nothing of him', () => {
  const layer = new RMap_TeamLayer(new ComponentBasis());
  const look = (rect = AROUND, frames = 1) => {
    for (let i = 0; i < frames; i++) layer.MapTimeUpLoop(1_700_000_000, rect);
    const figures = layer.MarchingTeamArr.get('5,6')?.figures;
    return figures?.visible ? figures.alpha : 0;
  };
  stand('5,6', FOE, MarchStatus.STATIONED);
  expect(look()).toBe(1);
  stand('5,6', FOE, MarchStatus.AMBUSHES);
  // One frame takes 0.02 from the opacity, so 60 more frames are enough to reach 0.
  expect(look()).toBeCloseTo(0.98);
  expect(look(AROUND, 60)).toBe(0);
  // The march is now outside the visible rectangle. When the view returns, the fade must not start
  // again from full opacity.
  look(ELSEWHERE);
  expect(look()).toBe(0);
  stand('5,6', FOE, MarchStatus.STATIONED);
  expect(look()).toBe(1);
});
