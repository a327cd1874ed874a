/*
 * Connects the world map to the rest of the game as a side effect of being loaded. It provides
 * classes and hooks to other modules, routes server replies and battle results to the logic
 * classes, and adds the map scene and its panels. The values returned by `provide` and `addPanels`
 * are used only for their types, which the declarations at the end merge into the shared
 * interfaces. Panel classes come through a dynamic import, while the logic, the scene and the data
 * records are imported directly.
 */
import type { Reply } from '../proto/Proto';
import type { GameEventType } from '../core/GameEventType';
import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { addPanels } from '../ui/framework/addPanels';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { CityData } from './CityData';
import { CityLogic } from './CityLogic';
import { WMapCiewCityData } from './WMapCiewCityData';
import { WMapCityHeroUIData } from './WMapCityHeroUIData';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WMapCitySweepingData } from './WMapCitySweepingData';
import { WMapHeroFightingGuidelinesData } from './WMapHeroFightingGuidelinesData';
import { WMapHeroFightingUIData } from './WMapHeroFightingUIData';
import { WMapHeroFragmentDropParam } from './WMapHeroFragmentDropParam';
import { WMapPeopleTributeData } from './WMapPeopleTributeData';
import { WMapScene } from './WMapScene';
import { WorldMap } from './WorldMap';
import { WMap_City } from './WMap_City';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';

/**
 * Code such as `offices.ts` uses `WorldMapData` through `ManageBasis.classes` instead of importing
 * it. The result is kept so that `FeatureClasses` below can take its type from it.
 */
const classes = provide({ CityData, CityLogic, WMap_City, WorldMap, WorldMapData });

// Keys are the names of requests, and each value handles the reply to that request. The functions
// are passed, not called. City messages go to `CityLogic`, those about instances to
// `WorldMapLogic`.
addHandlers({
  ProtoFaction_FactionGetAllCityInfoReq: CityLogic.recvGetAllCityInfo,
  ProtoFaction_FactionUpdateCityInfoReq: CityLogic.recvUpdateCityInfo,
  ProtoFaction_FactionGetCityResetAwardReq: CityLogic.recvGetCityResetAward,
  ProtoCityWar_CityWarGetDefNpcNumReq: CityLogic.recvCityWarGetDefNpcNum,
  ProtoInstance_InstanceGetInstInfoReq: WorldMapLogic.recvGetInstInfo,
  ProtoInstance_InstanceVisitReq: WorldMapLogic.recvVisit,
  ProtoInstance_InstanceGetCrossNumReq: WorldMapLogic.recvGetCrossNum,
  ProtoInstance_InstanceMopupInstReq: WorldMapLogic.recvMopupInst,
  ProtoInstance_InstanceGetStarRewardReq: WorldMapLogic.recvInstanceGetStarReward,
  ProtoInstance_InstanceGetStepRewardReq: WorldMapLogic.recvInstanceGetStepReward,
});
// `CityData` is given as a function that returns its instance, because its state lives there;
// reading `inst` is put off until that function runs. The others are handed over as the classes
// themselves.
addHooks({ CityData: () => CityData.inst, CityLogic, WorldMapData, WorldMap, WorldMapLogic });
// Both battle types share one handler, so it has to tell them apart itself wherever they differ.
CampaginLogic.onResult([BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_YXZ], WorldMapLogic.recvInstBattle);

// `files` is a function because the images depend on the city at the time of the call. A plain
// list would be fixed when this module loads.
QF_SceneManage.initSceneObject.push({
  ID: SceneType.WMAP,
  _class: WMapScene,
  name: 'WMapScene',
  resName: ['Common', 'MainInterface', 'WolrdMap'],
  // The map around the current city.
  files: () => WorldMapData.getWMapBgImgArr().map((url) => ({ url, type: 'image' })),
});

/**
 * Each panel below has one of these two layers as its parent.
 */
const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Each `_class` is a string that must equal an export name of `./panels`, so renaming a panel
 * class means changing it here as well. Entries without `record` are panels that declare no data
 * record.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.MAP_CIEWCITYPOPUP,
    _class: 'WMapCiewCity',
    resName: ['WolrdMap', 'Head'],
    parentID: POPUPLAYER,
    // Called to create the data record of the panel; every call returns a new object, so values
    // from an earlier one do not carry over.
    record: () => new WMapCiewCityData(),
  },
  {
    name: PanelManageIdx.MAP_CITYHEROUI,
    _class: 'WMapCityHeroUI',
    resName: ['WolrdMap', 'Head'],
    parentID: PANELLAYER,
    record: () => new WMapCityHeroUIData(),
  },
  {
    name: PanelManageIdx.MAP_CITY_REWARDS,
    _class: 'WMapCityRewards',
    resName: ['WolrdMap', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.MAP_CITY_STEP_REWARDS,
    _class: 'WMapCityStepRewards',
    resName: ['WolrdMap', 'Head'],
    parentID: PANELLAYER,
  },
  { name: PanelManageIdx.MAP_CITY_BONUS, _class: 'WMapCitybonus', resName: ['WolrdMap', 'Head'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.MAP_CITYOPERATIONG,
    _class: 'WMapCitySelect',
    resName: ['WolrdMap'],
    parentID: PANELLAYER,
    record: () => new WMapCitySelectData(),
  },
  {
    name: PanelManageIdx.MAP_HEROFIGHTING,
    _class: 'WMapHeroFightingUI',
    resName: ['WolrdMap', 'Head'],
    parentID: PANELLAYER,
    record: () => new WMapHeroFightingUIData(),
  },
  {
    name: PanelManageIdx.MAP_HEROFIGHTINGGUIDELINES,
    _class: 'WMapHeroFightingGuidelines',
    resName: ['WolrdMap'],
    parentID: PANELLAYER,
    record: () => new WMapHeroFightingGuidelinesData(),
  },
  {
    name: PanelManageIdx.MAP_CITYSWEEPING,
    _class: 'WMapCitySweeping',
    resName: ['WolrdMap', 'Head'],
    parentID: POPUPLAYER,
    record: () => new WMapCitySweepingData(),
  },
  {
    name: PanelManageIdx.MAP_HEROFRAGMENT_DROP,
    _class: 'WMapHeroFragmentDrop',
    resName: ['WolrdMap', 'Head'],
    parentID: POPUPLAYER,
    // This record class is named `Param` rather than `Data`, but it is registered in the same way
    // as the others.
    record: () => new WMapHeroFragmentDropParam(),
  },
  {
    name: PanelManageIdx.MAP_PEOPLERTRIBUTE,
    _class: 'WMapPeopleTribute',
    resName: ['WolrdMap', 'Head'],
    parentID: PANELLAYER,
    record: () => new WMapPeopleTributeData(),
  },
);

/**
 * Interface merging adds these members to those that other modules declare, such as
 * `offices/register.ts`. A key that is declared twice must have the same type in both places.
 */
declare module '../core/features' {
  interface MessageData {
    /**
     * `requestVisitNum` is not taken from the reply type but added to it, so whoever passes this
     * message on has to supply the number.
     */
    ProtoInstance_InstanceVisitReq: Reply<'ProtoInstance_InstanceVisitReq'> & { requestVisitNum: number };
  }
  // Each value is the tuple of arguments that goes with the event.
  interface EventData {
    /** `rewards`: what the player has just claimed for a freed city. */
    [GameEventType.CITY_UPDATE]: [city: number, rewards?: string];
    [GameEventType.CITY_LV_UPDATE]: [cityId: number];
    /**
     * This event and the next carry the same kind of battle reply; only the key tells a listener
     * which fight ended.
     */
    [GameEventType.WORLDMAP_CITY_MAINLINE_Battle]: [result: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>];
    [GameEventType.WPRLDMAP_HERO_FIGHTING]: [result: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>];
  }
  // Derived from the `provide` call above, so a class added there appears in this type without a
  // change here.
  interface FeatureClasses extends Provided<typeof classes> {}
  // Likewise derived from the panel list, so it follows when an entry is added or removed.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
