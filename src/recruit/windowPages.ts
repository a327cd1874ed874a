/*
 * Fills the shared `pubPages` map as a side effect of loading, with one entry per tab kind that
 * says how to build the page and check its red dot. `availableTabs` drops kinds without an entry,
 * so this module must load before tabs are listed.
 */
import { isPoolRed } from './poolDots';
import { ActivityRecruitSubLogic } from '../activity/ActivityRecruitSubLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { InnLogic } from './InnLogic';
import { pubPages } from './pages';
import { PubArmy } from './PubArmy';
import { PubCrossServer } from './PubCrossServer';
import { PubInn } from './PubInn';
import { PubPub } from './PubPub';
import { PubTab } from './PubTab';
import { PubType } from './PubType';

/** Creates a check whether a draw from one of the pools is free or can be paid with items. */
const drawWaits =
  (...pools: PubTab[]) =>
  () =>
    pools.some(isPoolRed);
/**
 * Checks nothing yet: each call tests the senior pool first, and the normal one only if that is
 * not red.
 */
const heroDraw = drawWaits(PubTab.Senior, PubTab.Normal);

pubPages.set(PubType.Type_Hero, {
  holder: 'com_pub',
  // The same class serves three tabs: it gets 0 for the permanent one and the event's kind for the
  // others.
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
pubPages.set(ActivityDefineType.PUB_CROSS_SERVER, {
  holder: 'com_baye',
  make: () => new PubCrossServer(),
  redDot: drawWaits(PubTab.CROSS_SERVER),
});
