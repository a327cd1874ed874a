import { ActivityRecruitSubLogic } from '../activity/ActivityRecruitSubLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { InnLogic } from './InnLogic';
import { pubPages } from './pages';
import { PubArmy } from './PubArmy';
import { PubFeedBackBox } from './PubFeedBackBox';
import { PubFeedBackPreview } from './PubFeedBackPreview';
import { PubFeedLvUpdate } from './PubFeedLvUpdate';
import { PubInn } from './PubInn';
import { PubInnPreview } from './PubInnPreview';
import { PubKakuPreview } from './PubKakuPreview';
import { PubLogic } from './PubLogic';
import { PubMain } from './PubMain';
import { PubKakuPreviewData, PubShowParam, PubWishParam } from './PubParams';
import { PubPreview } from './PubPreview';
import { PubPub } from './PubPub';
import { PubShop } from './PubShop';
import { PubShow } from './PubShow';
import { PubTab } from './PubTab';
import { PubType } from './PubType';
import { PubWish } from './PubWish';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

addHandlers({
  ProtoHero_HeroGetRecruitInfoReq: PubLogic.recvRecruitInfo,
  ProtoHero_HeroGetGenRecruitReq: PubLogic.recvHeroGetGenRecruitResp,
  ProtoHero_HeroGoldOneRecruitReq: PubLogic.recvHeroGoldOneRecruitResp,
  ProtoHero_HeroGoldTenRecruitReq: PubLogic.recvHeroGoldTenRecruitResp,
  ProtoHero_HeroWgbyRecruitReq: PubLogic.recvActivityRecruit,
  ProtoHero_HeroBuyRecruitItemReq: PubShop.recvBought,
  ProtoHero_HeroSetWishReq: PubLogic.recvWishReq,
  ProtoHero_HeroOptionalHeroReq: PubLogic.recvOptionalHero,
  ProtoHero_HeroGetInnInfoReq: InnLogic.recvHeroGetInnInfoResp,
  ProtoHero_HeroRefreshInnHeroReq: InnLogic.recvHeroRefreshInnHeroResp,
  ProtoHero_HeroFeteInnReq: InnLogic.recvHeroFeteInnResp,
  ProtoHero_HeroSetInnHeroStatusReq: InnLogic.recvHeroState,
  ProtoPlayer_PlayerRecruitLevelInfoReq: PubLogic.recvRecruitLevelReq,
  ProtoPlayer_PlayerRecruitLevelRewardReq: PubLogic.recvRecruitLevelReward,
});
addHooks({ PubLogic: () => PubLogic.inst, InnLogic });

const drawWaits =
  (...pools: PubTab[]) =>
  () =>
    pools.some((tab) => PubLogic.isShowRedDot(tab, 0) || PubLogic.isShowRedDot(tab, 1));
const heroDraw = drawWaits(PubTab.Senior, PubTab.Normal);

pubPages.set(PubType.Type_Hero, {
  holder: 'com_pub',
  make: () => new PubPub(0),
  redDot: () => heroDraw() || ActivityRecruitSubLogic.getRedPoint(),
});
pubPages.set(PubType.Type_Army, {
  holder: 'com_army',
  make: () => new PubArmy(),
  redDot: drawWaits(PubTab.Army_Senior, PubTab.Army_Normal),
});
pubPages.set(ActivityDefineType.PUB_INN, {
  holder: 'com_inn',
  make: () => new PubInn(),
  redDot: InnLogic.isShowRedDot,
});
pubPages.set(ActivityDefineType.PUB_GOD, {
  holder: 'com_godhero',
  make: () => new PubPub(ActivityDefineType.PUB_GOD),
  redDot: drawWaits(PubTab.God),
});
pubPages.set(ActivityDefineType.HERORECUIT, {
  holder: 'com_limithero',
  make: () => new PubPub(ActivityDefineType.HERORECUIT),
  redDot: drawWaits(PubTab.HERORECUIT),
});

const panels = addPanels(
  { name: PanelManageIdx.PUB_DLG, _class: PubMain, resName: ['Pub', 'Common', 'Head', 'Guide'], parentID: PANELLAYER },
  {
    name: PanelManageIdx.PUB_SHOW,
    _class: PubShow,
    resName: ['Pub', 'Common', 'Head'],
    parentID: PANELLAYER,
    record: () => new PubShowParam(),
  },
  {
    name: PanelManageIdx.PUB_WISH,
    _class: PubWish,
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PubWishParam(),
  },
  {
    name: PanelManageIdx.PUB_KAKU_PREVIEW,
    _class: PubKakuPreview,
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PubKakuPreviewData(),
  },
  { name: PanelManageIdx.PUB_PREVIEW, _class: PubPreview, resName: ['Pub', 'Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.PUB_SHOP, _class: PubShop, resName: ['Pub', 'Common'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.PUB_FEED_BOX,
    _class: PubFeedBackBox,
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  { name: PanelManageIdx.PUB_FEED_BACK, _class: PubFeedBackPreview, resName: ['Pub', 'Common'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.PUB_FEED_UPDATE,
    _class: PubFeedLvUpdate,
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.PUB_INN_PREVIEW_WND,
    _class: PubInnPreview,
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
);

declare module '../core/features' {
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
