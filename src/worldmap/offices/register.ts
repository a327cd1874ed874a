/*
 * Connects the offices to the rest of the game when it is loaded: it registers the handler for
 * server replies and describes the panels. The panel classes sit behind a dynamic import, so
 * importing this module does not load them. Each `_class` must match an export name of `./panels`.
 * The declarations at the end extend shared types from the same panel list.
 */
import { addHandlers } from '../../core/features';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import type { GameEventType } from '../../core/GameEventType';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { Reply } from '../../proto/Proto';
import { addPanels } from '../../ui/framework/addPanels';
import { CityLogic } from '../CityLogic';
import { CityHeroShowData } from './CityHeroShowData';
import { WMapCityOfficerMessageData } from './WMapCityOfficerMessageData';
import { WMapReputationUpData } from './WMapReputationUpData';

// Replies to different office actions share this one message; their `type` tells them apart, as an
// `OfficeAction`.
addHandlers({ ProtoCityPos_CityPosCommonReq: CityLogic.recvCityPosCommon });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Spread into the entries below. A `resName` written after the spread replaces this one, so an
 * entry that needs more packages must repeat these, as the tab panel does.
 */
const offices = { resName: ['WolrdMap', 'Head', 'Common', 'MainInterface'], functionID: FunctionManageIdx.MAP_OFFICER };
const ranks = { resName: ['Reputation', 'Common'], functionID: FunctionManageIdx.MAP_OFFICER };
const panels = addPanels(
  () => import('./panels'),
  { name: P.MAP_CITY_OFFICER, _class: 'WMapCityOfficer', ...offices, parentID: PANELLAYER },
  {
    name: P.MAP_CITY_OFFICER_MESSAGE,
    _class: 'WMapCityOfficerMessage',
    ...offices,
    parentID: PANELLAYER,
    // A factory rather than an object, so each call yields a fresh record.
    record: () => new WMapCityOfficerMessageData(),
  },
  { name: P.MAP_CITY_OFFICER_BUFF, _class: 'WMapCityOfficerTips', ...offices, parentID: POPUPLAYER },
  {
    name: P.MAP_CITY_OFFICER_TAB,
    _class: 'WMapCityOfficerTab',
    ...offices,
    resName: [...offices.resName, 'HeroTeam'],
    parentID: PANELLAYER,
  },
  { name: P.MAP_REPUTATION_MAIN, _class: 'WMapReputationMain', ...ranks, parentID: PANELLAYER },
  {
    name: P.MAP_REPUTATION_UP,
    _class: 'WMapReputationUp',
    ...ranks,
    parentID: POPUPLAYER,
    record: () => new WMapReputationUpData(),
  },
  {
    name: P.MAP_CITY_HERO_SHOW,
    _class: 'CityHeroShow',
    resName: ['WolrdMap', 'Head'],
    parentID: POPUPLAYER,
    // This entry spreads neither shared object, so it carries no `functionID`, unlike the others
    // here.
    record: () => new CityHeroShowData(),
  },
);

/**
 * Merges into interfaces that other modules extend too. It exists only for the type checker and
 * leaves nothing at run time, which is why a type import of `GameEventType` is enough.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    [GameEventType.OFFICER_BATTLE_RESULT]: [reply: Reply<'ProtoCityPos_CityPosCommonReq'>];
  }
}
