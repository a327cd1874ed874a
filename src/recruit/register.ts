/*
 * Connects recruiting to the rest of the program through calls that run once, when this module is
 * first imported. Replies from the server go to the functions given to `addHandlers`, while hooks
 * and an opening check give other features access to the tavern's state. The windows are only
 * described here: their classes and pages sit behind dynamic imports, so their code need not be
 * loaded at start. The handlers and the record classes are imported in the ordinary way and are
 * therefore ready before any window is opened.
 */
import {
  recvHeroGetGenRecruitResp,
  recvHeroGoldOneRecruitResp,
  recvHeroGoldTenRecruitResp,
  recvActivityRecruit,
  recvBuyRecruitItem,
} from './drawReplies';
import { recvRecruitLevelReq, recvRecruitLevelReward } from './recruitLevelRequests';
import { recvWishReq } from './wishes';
import { recvOptionalHero } from './optionalHeroes';
import { dueWith, openingChecks } from '../activity/openingChecks';
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPages, addPanels } from '../ui/framework/addPanels';
import { ActivityHeroRecruitLogic } from './events/ActivityHeroRecruitLogic';
import { ActivityHeroRecruitShopData } from './events/ActivityHeroRecruitShopData';
import { ActivityRecruitLimitedTimeRecordData } from './events/ActivityRecruitLimitedTimeRecordData';
import { InnLogic } from './InnLogic';
import { PubLogic } from './PubLogic';
import { PubKakuPreviewData, PubShowParam, PubWishParam } from './PubParams';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

// Each key is the name of the request, also for its reply: `sendRecruitLevelReq` sends
// `ProtoPlayer_PlayerRecruitLevelInfoReq`, and `recvRecruitLevelReq` gets what comes back. Methods
// such as `PubLogic.recvRecruitInfo` are passed without their object, so an ordinary method in
// this list cannot rely on `this` being its class.
addHandlers({
  ProtoActivity_ActivityHeroRecruitBuyReq: ActivityHeroRecruitLogic.recvAddHeroChallengeTime,
  ProtoHero_HeroGetRecruitInfoReq: PubLogic.recvRecruitInfo,
  ProtoHero_HeroGetGenRecruitReq: recvHeroGetGenRecruitResp,
  ProtoHero_HeroGoldOneRecruitReq: recvHeroGoldOneRecruitResp,
  ProtoHero_HeroGoldTenRecruitReq: recvHeroGoldTenRecruitResp,
  ProtoHero_HeroWgbyRecruitReq: recvActivityRecruit,
  ProtoHero_HeroBuyRecruitItemReq: recvBuyRecruitItem,
  ProtoHero_HeroSetWishReq: recvWishReq,
  ProtoHero_HeroOptionalHeroReq: recvOptionalHero,
  ProtoHero_HeroGetInnInfoReq: InnLogic.recvHeroGetInnInfoResp,
  ProtoHero_HeroRefreshInnHeroReq: InnLogic.recvHeroRefreshInnHeroResp,
  ProtoHero_HeroFeteInnReq: InnLogic.recvHeroFeteInnResp,
  ProtoHero_HeroSetInnHeroStatusReq: InnLogic.recvHeroState,
  ProtoPlayer_PlayerRecruitLevelInfoReq: recvRecruitLevelReq,
  ProtoPlayer_PlayerRecruitLevelRewardReq: recvRecruitLevelReward,
});
// `PubLogic.inst` is wrapped in a function, so that it is read when the hook is used and not while
// modules are still loading. `InnLogic` is passed as it is.
addHooks({ PubLogic: () => PubLogic.inst, InnLogic });
// Gives null without calling `dueWith` if there is no activity or the level for the inn is not
// reached. The level is read anew at each check, so a player who reaches it later needs no new
// registration.
openingChecks.set('OpenFun12', (notice, activity, now) =>
  activity && InnLogic.isLevelReached ? dueWith(notice, activity, now) : null,
);

addPages(PanelManageIdx.PUB_DLG, () => import('./windowPages'));
/**
 * The result is kept for its type alone, which the declaration at the end of the file uses. Full
 * windows go to `PANELLAYER`, those that open above them to `POPUPLAYER`.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.PUB_DLG,
    _class: 'PubMain',
    resName: ['Pub', 'Common', 'Head', 'Guide'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.ACTIVITY_RECRUIT,
    _class: 'ActivityRecruitLimitedTime',
    resName: ['RecruitLimitedTime', 'Common', 'Head'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.ACTIVITY_HERO_RECRUIT,
    _class: 'ActivityHeroRecruit',
    resName: ['RecruitLimitedTime', 'Activity', 'Common', 'Head'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.ACTIVITY_HERO_RECRUIT_SHOP,
    _class: 'ActivityHeroRecruitShop',
    resName: ['RecruitLimitedTime', 'Activity', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // A function, not an object, so each call makes a fresh record and no data of an earlier one
    // is carried over.
    record: () => new ActivityHeroRecruitShopData(),
  },
  {
    name: PanelManageIdx.ACTIVITY_HERO_RECRUIT_CHALLENGE,
    _class: 'ActivityHeroRecruitChallenge',
    resName: ['RecruitLimitedTime', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // Same class as for the shop, but a separate object: the two windows do not share a record
    // through this registration.
    record: () => new ActivityHeroRecruitShopData(),
  },
  {
    name: PanelManageIdx.ACTIVITY_RECRUIT_RECORD,
    _class: 'ActivityRecruitLimitedTimeRecord',
    resName: ['RecruitLimitedTime', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ActivityRecruitLimitedTimeRecordData(),
  },
  {
    name: PanelManageIdx.PUB_SHOW,
    _class: 'PubShow',
    resName: ['Pub', 'Common', 'Head'],
    parentID: PANELLAYER,
    showsPrizes: 'last',
    record: () => new PubShowParam(),
  },
  {
    name: PanelManageIdx.PUB_WISH,
    _class: 'PubWish',
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PubWishParam(),
  },
  {
    name: PanelManageIdx.PUB_KAKU_PREVIEW,
    _class: 'PubKakuPreview',
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PubKakuPreviewData(),
  },
  { name: PanelManageIdx.PUB_PREVIEW, _class: 'PubPreview', resName: ['Pub', 'Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.PUB_SHOP, _class: 'PubShop', resName: ['Pub', 'Common'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.PUB_FEED_BOX,
    _class: 'PubFeedBackBox',
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.PUB_FEED_BACK,
    _class: 'PubFeedBackPreview',
    resName: ['Pub', 'Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.PUB_FEED_UPDATE,
    _class: 'PubFeedLvUpdate',
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.PUB_INN_PREVIEW_WND,
    _class: 'PubInnPreview',
    resName: ['Pub', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
);

/**
 * Adds the windows registered above to the shared `PanelTypes` by declaration merging. This exists
 * only for type checking and has no effect at run time.
 */
declare module '../core/features' {
  // The body stays empty because the members are derived from `panels`: a window added to the call
  // above gets its type here without a further edit.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
