/*
 * Ties panel ids to what is needed to show them, without loading the panel classes themselves. An
 * entry gives a class name as text, the names of its resources, the layer it belongs to and, for
 * the panels that take data, a function that makes their record. Both registration calls run when
 * this module is first imported, so that import must come before a panel is looked up by its id.
 * The result of the second call also serves the type system: its type feeds the declarations at
 * the end, which make the ids and records known to the rest of the program.
 */
import type { GameEventType } from '../../core/GameEventType';
// Popups of the hero and troop window.
import { ComPublicData } from '../../core/ComPublicData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPages, addPanels } from '../../ui/framework/addPanels';
import { HeroShareUIData } from './detail/detailRecords';
import { HeroFatePopupData, HeroFateUpgradeData } from './detail/fateRecords';
import { HeroPropDetailData } from './detail/HeroPropDetailData';
import { HeroTrainUpgradeData } from './detail/HeroTrainUpgradeData';
import { HeroJobDetailData, HeroJobStarUpData } from './detail/jobRecords';
import {
  HeroSkChangeParam,
  HeroSkChangeUpgradeParam,
  HeroSkillTipsData,
  HeroUpBothSkillData,
  HeroUpSkillData,
} from './detail/skillRecords';
import { HeroTalentSkillPreShowData, HeroTalentSkillShowData } from './detail/talentRecords';
import { HeroUnion_StarData, HeroUnionPropData, HeroUnionSkillData } from './detail/unionRecords';
import { HeroTrainDropItemData } from './hero/trainingRecords';
import {
  CampShareUIData,
  CampShareUIDetailInfo,
  HeroShareUIDetailInfo,
  SkillViewInfoData,
} from './others/playerDetails';
import { PictureSinglePropData } from './book/PictureSinglePropData';
import {
  HeroPhantomMake_PreviewParam,
  HeroPhantomMakeParam,
  HeroPhantomPopupParam,
  PhantomInfoPopupData,
  PhantomSelectParam,
} from './phantom/phantomRecords';
import {
  CampBindSucessData,
  CampPreviewPropData,
  CampRefreshSkillShowData,
  CampStarUpData,
  CampSupResData,
  CampSupSkillSiteData,
  HeroGetArmyData,
} from './troop/troopRecords';

/**
 * The layers are read once, when this module loads, so `PanelManageLayer` must have its values by
 * then. A later change to them would not reach the entries below. The picture book is the one
 * entry on `PANELLAYER`; the others are on `POPUPLAYER`.
 */
const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

// The import stands inside a function, so the page classes load when that function is called and
// not with this module. A static import of the same module here would end that delay.
addPages(PanelManageIdx.HERO_CAMP_UI, () => import('./windowPages'));
/**
 * The result is kept because `typeof panels` at the end of the file needs it. Leave its type to
 * inference: a wider annotation would hide from `PanelTypes` which entries were registered. The
 * popup classes come from another module than the pages, so either can load without the other.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.HEROPROPPOP,
    _class: 'HeroPropDetail',
    resName: ['Hero3', 'Common'],
    parentID: POPUPLAYER,
    // The arrow function puts off the constructor until `record` is called, and each call gives a
    // new object, so values set on one record do not leak into the next. Unlike the panel classes,
    // the record classes are imported statically. A record module that imported its panel would
    // therefore pull the panel in early.
    record: () => new HeroPropDetailData(),
  },
  {
    name: PanelManageIdx.HERO_FATE_DETAIL,
    _class: 'HeroFatePopup',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroFatePopupData(),
  },
  { name: PanelManageIdx.HERO_WUSHENG, _class: 'HeroWuShengInfo', resName: ['Hero3'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.HERO_SHARE,
    _class: 'HeroShareUI',
    resName: ['Hero3', 'Item', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroShareUIData(),
  },
  {
    name: PanelManageIdx.HERO_SHARE_BUY,
    _class: 'HeroShareUI',
    resName: ['Hero3', 'Item', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // Same class, resources and record type as `HERO_SHARE`; just the id differs. A change to
    // `HeroShareUI` or its record affects both entries, so check both uses.
    record: () => new HeroShareUIData(),
  },
  {
    name: PanelManageIdx.HERO_FATE_UPDATE,
    _class: 'HeroFateUpgrade',
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    // 'UIAni' comes on top of the resources that the fate detail popup lists. The entries for
    // `HeroTrainUpgrade` and `CampStarUp` have it too.
    record: () => new HeroFateUpgradeData(),
  },
  {
    name: PanelManageIdx.COMMON_HERO_TALENTSKILL,
    _class: 'HeroTalentSkillShow',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTalentSkillShowData(),
  },
  {
    name: PanelManageIdx.HERO_TALENT_SKILL_PRE,
    _class: 'HeroTalentSkillPreShow',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTalentSkillPreShowData(),
  },
  {
    name: PanelManageIdx.HERO_TALENTINTRPOPUP,
    _class: 'HeroTalentIntrPopup',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // Shares its record type with `HERO_TALENT_SKILL_PRE`, although the panel class is another
    // one. A field added for one of the two popups appears in the record of both.
    record: () => new HeroTalentSkillPreShowData(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_POPUP,
    _class: 'HeroPhantomPopup',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomPopupParam(),
  },
  {
    name: PanelManageIdx.PHANTOM_SELECT,
    _class: 'PhantomSelect',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PhantomSelectParam(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_MAKE,
    _class: 'HeroPhantomMake',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomMakeParam(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW,
    _class: 'HeroPhantomMake_Preview',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomMake_PreviewParam(),
  },
  {
    name: PanelManageIdx.HERO_HEROTRAINING_UPDATE,
    _class: 'HeroTrainUpgrade',
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new HeroTrainUpgradeData(),
  },
  {
    name: PanelManageIdx.COMMON_HERO_SKILL_TIPS,
    _class: 'HeroSkillTips',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkillTipsData(),
  },
  {
    name: PanelManageIdx.HERO_UP_SKILL,
    _class: 'HeroUpSkill',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUpSkillData(),
  },
  {
    name: PanelManageIdx.HERO_UP_SKILL_ALL,
    _class: 'HeroUpBothSkill',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUpBothSkillData(),
  },
  {
    name: PanelManageIdx.HERO_SKCHANGE,
    _class: 'HeroSkChange',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkChangeParam(),
  },
  {
    name: PanelManageIdx.HERO_SKCHANGE_UPGRADE,
    _class: 'HeroSkChangeUpgrade',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkChangeUpgradeParam(),
  },
  {
    name: PanelManageIdx.HERO_UNION_PROP,
    _class: 'HeroUnionProp',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnionPropData(),
  },
  {
    name: PanelManageIdx.HERO_UNION_SKILL,
    _class: 'HeroUnionSkill',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnionSkillData(),
  },
  {
    name: PanelManageIdx.HERO_UNION_STAR,
    _class: 'HeroUnion_Star',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnion_StarData(),
  },
  {
    name: PanelManageIdx.HERO_DROP_ITEM,
    _class: 'HeroTrainDropItem',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTrainDropItemData(),
  },
  {
    name: PanelManageIdx.HERO_JOB_DETAIL,
    _class: 'HeroJobDetail',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroJobDetailData(),
  },
  {
    name: PanelManageIdx.HERO_JOB_STAR,
    _class: 'HeroJobStarUp',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroJobStarUpData(),
  },
  {
    name: PanelManageIdx.HERO_UP_QUALITY,
    _class: 'HeroQualityUpgrade',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // This record type comes from `core` and not from the records of this folder, so a change to
    // it can reach panels outside the hero window.
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.HERO_GET_ARMY,
    _class: 'HeroGetArmy',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    // 'Hero3' is absent from this list, unlike in most entries here. If the popup begins to use a
    // component from that package, add the name to `resName`.
    record: () => new HeroGetArmyData(),
  },
  {
    name: PanelManageIdx.CAMP_BIND_SUCESS,
    _class: 'CampBindSucess',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampBindSucessData(),
  },
  {
    name: PanelManageIdx.COMMON_CAMP_REFRESHSKILL,
    _class: 'CampRefreshSkillShow',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampRefreshSkillShowData(),
  },
  {
    name: PanelManageIdx.CAMP_SUPSKILL_SITE,
    _class: 'CampSupSkillSite',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampSupSkillSiteData(),
  },
  {
    name: PanelManageIdx.CAMP_SUP_PROPTOTAL,
    _class: 'CampSupRes',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampSupResData(),
  },
  {
    name: PanelManageIdx.CAMP_SUP_TIPS,
    _class: 'CampPreviewProp',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampPreviewPropData(),
  },
  {
    name: PanelManageIdx.CAMP_SINGLE_PAGE,
    _class: 'CampStarUp',
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    // The id does not resemble the class name here, so search by the constant to find who opens
    // `CampStarUp`.
    record: () => new CampStarUpData(),
  },
  {
    name: PanelManageIdx.HERO_DETAIL_SEE,
    _class: 'HeroShareUIDetaiInfol',
    resName: ['Hero3', 'Common', 'Head', 'Item'],
    parentID: POPUPLAYER,
    // The class text and the record class are spelled differently, so a search for one does not
    // find the other. The list includes 'Item', as for the two `HeroShareUI` entries, while
    // `CAMP_DETAIL_SEE` does without it.
    record: () => new HeroShareUIDetailInfo(),
  },
  {
    name: PanelManageIdx.VIEW_GODBEAST_EX_SKILLPOP,
    _class: 'SkillViewInfo',
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new SkillViewInfoData(),
  },
  {
    name: PanelManageIdx.CAMP_SHARE,
    _class: 'CampShareUI',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampShareUIData(),
  },
  {
    name: PanelManageIdx.CAMP_DETAIL_SEE,
    _class: 'CampShareUIDetaiInfol',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampShareUIDetailInfo(),
  },
  {
    name: PanelManageIdx.COMMON_LINEUP,
    _class: 'CommonLineup',
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.COMMON_PHANTOM_INFOPOPUP,
    _class: 'PhantomInfoPopup',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    // An entry without `record`, such as `COMMON_LINEUP` just above, registers no data type of its
    // own. This one has a record and so adds it to the inferred type of `panels`.
    record: () => new PhantomInfoPopupData(),
  },
  { name: PanelManageIdx.PICTRUEBOOK, _class: 'PictrueBook', resName: ['Picture', 'Common'], parentID: PANELLAYER },
  { name: PanelManageIdx.PICTRUEPROP, _class: 'PictureProps', resName: ['Picture', 'Common'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.PICTRUESINGLEPROP,
    _class: 'PictureSingleProp',
    resName: ['Picture', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PictureSinglePropData(),
  },
);

/**
 * Merges with the interfaces of the `features` module and exists for the compiler alone; nothing
 * of it runs. The path must lead to that same module, and the interface names must match those
 * declared there, or the additions would not merge with them.
 */
declare module '../../core/features' {
  interface EventData {
    /**
     * The tuple lists the arguments of the event: exactly one number. The label `steps` is just
     * for readers and does not affect type checks. The computed key is used as a type, so the
     * type-only import of `GameEventType` is enough.
     */
    [GameEventType.HERO_PICPROP_CLOSE]: [steps: number];
  }
  // The body is empty because the members come from `TypesOf<typeof panels>`. A panel added to the
  // call above thus changes this type without an edit here.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
