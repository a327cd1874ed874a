/*
 * Connects the temple's logic, message handlers, hooks, panels and extra pages to the core
 * registries as soon as it is imported. The logic and record classes are imported statically,
 * while the panel classes and `lordPages` sit behind dynamic imports and stay out of the initial
 * load. The results of `provide` and `addPanels` are kept for their types, which the declarations
 * at the end merge into the core interfaces.
 */
import { ComPublicData } from '../../core/ComPublicData';
import { addHandlers, addHooks, provide } from '../../core/features';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { TempleInfoData } from '../../player/TempleInfoData';
import { addPages, addPanels } from '../../ui/framework/addPanels';
import { TempleArtifactLogic } from '../TempleArtifactLogic';
import { TempleData } from '../TempleData';
import { TempleLogic } from '../TempleLogic';
import {
  GodBeastExSkillData,
  GodBeastSkillData,
  GodBeastSkillsData,
  HorseStarUpgradeData,
  TempleArtifactDetailData,
  TempleArtifactStoneInfoData,
  TempleRefreshPropData,
} from './records';

const classes = provide({ TempleArtifactLogic, TempleData, TempleLogic });

// Keys are request names, while the methods take what is received. They are passed as bare
// references, so an ordinary method gets its `this` from whoever calls it, not from its class.
addHandlers({
  ProtoWeapon_WeaponGetInfoReq: TempleArtifactLogic.recvInfo,
  ProtoWeapon_WeaponUseItemUpLvReq: TempleArtifactLogic.recvLevel,
  ProtoWeapon_WeaponInlayReq: TempleArtifactLogic.recvInlay,
  ProtoWeapon_WeaponOnKeyInlayReq: TempleArtifactLogic.recvOneKeyInlay,
  ProtoWeapon_WeaponSwallowReq: TempleArtifactLogic.recvSwallow,
  ProtoWeapon_WeaponPushStoneInfoReq: TempleArtifactLogic.recvStones,
  ProtoWeapon_WeaponQuenchingReq: TempleArtifactLogic.recvQuenching,
  ProtoWeapon_WeaponUpgradeStarReq: TempleArtifactLogic.recvUpgradeStar,
  ProtoPlayer_PlayerOperateZhanguMusicScoreReq: TempleLogic.recvDrumSpectrumResp,
});
addHooks({ TempleLogic, TempleArtifactLogic });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * All panels below share this one array object, so changing it in place would affect each of them.
 */
const resName = ['Temple', 'Common', 'UIAni'];

/**
 * `_class` is a string, so renaming a class that `./panels` exports means changing it here too.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.TEMPLE_TEMPLE,
    _class: 'Temple',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.TEMPLE_INFO,
    _class: 'TempleInfo',
    resName,
    parentID: PANELLAYER,
    record: () => new TempleInfoData(),
  },
  {
    name: PanelManageIdx.TEMPLE_ARTIFACT_DETAIL,
    _class: 'TempleArtifactDetail',
    resName,
    parentID: PANELLAYER,
    // `openArtifact` supplies both fields, with `idx` counted from 1: position 2 gives `idx` 3. A
    // new record starts with 100 and 1.
    record: () => new TempleArtifactDetailData(),
  },
  { name: PanelManageIdx.TEMPLE_ARTIFACT_PROPS, _class: 'TempleArtifactProp', resName, parentID: PANELLAYER },
  {
    name: PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO,
    _class: 'TempleArtifactStoneInfo',
    resName,
    parentID: PANELLAYER,
    record: () => new TempleArtifactStoneInfoData(),
  },
  {
    name: PanelManageIdx.TEMPLE_REFRESH_PROPS,
    _class: 'TempleRefreshProp',
    resName,
    parentID: PANELLAYER,
    // `templeData` has no default, and `onDisplay` destructures it at once, so whoever opens this
    // panel must supply it. `templePowerData` may be undefined, which counts as star 0.
    record: () => new TempleRefreshPropData(),
  },
  {
    name: PanelManageIdx.TEMPLE_DRUMSPECTRUM,
    _class: 'DrumSpectrum',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.TEMPLE_DRUMSPECTRUM_SKILL,
    _class: 'DrumSpectrum_Skill',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  { name: PanelManageIdx.TEMPLE_DRUMSPECTRUM_PROP, _class: 'DrumSpectrum_Prop', resName, parentID: PANELLAYER },
  {
    name: PanelManageIdx.TEMPLE_SPECTRUMLAYER,
    _class: 'SpectrumLayer',
    resName,
    parentID: POPUPLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.TEMPLE_SPECTRUM_ACT,
    _class: 'DrumSpectrum_Act',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.TEMPLE_GODBEASTSKILLUP,
    _class: 'GodBeastSkillUpPopup',
    resName,
    parentID: PANELLAYER,
    record: () => new GodBeastSkillData(),
  },
  {
    name: PanelManageIdx.TEMPLE_GODBEASTSKILLPOP,
    _class: 'GodBeastSkillPopup',
    resName,
    parentID: PANELLAYER,
    // `actLv` is read from index 1, unlike `arySkill`, and `horseTemp` is null until it is filled.
    record: () => new GodBeastSkillsData(),
  },
  {
    name: PanelManageIdx.TEMPLE_GODBEAST_EX_SKILLPOP,
    _class: 'GodBeastExSkillPopup',
    resName,
    parentID: PANELLAYER,
    record: () => new GodBeastExSkillData(),
  },
  {
    name: PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION,
    _class: 'GodBeastlllustrationPopup',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.TEMPLE_HORSE_STAR_UP,
    _class: 'HorseStarUpgrade',
    resName,
    parentID: POPUPLAYER,
    record: () => new HorseStarUpgradeData(),
  },
);

// Loading `lordPages` is what adds its entries to `LordData.lordClass`.
addPages(PanelManageIdx.BAG_DLG, () => import('./lordPages'));

declare module '../../core/features' {
  // The empty bodies are intentional: interfaces of the same name merge, which type aliases cannot
  // do.
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
