import { storage } from '../engine/Storage';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PcPlatformSubtype } from '../core/PcPlatformSubtype';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { ShellBridge } from './ShellBridge';

type Values = Record<string, unknown>;

/** Functions that the page's analytics library and the mini-game container's analytics object share. */
interface Analytics {
  login(profile: Values): void;
  update(profile: Values): void;
  orderPlaced(orderId: string, amount: number, currency: string): void;
  orderPaid(orderId: string, amount: number, currency: string): void;
  event(name: string, label?: string, values?: unknown): void;
}

interface HeroRecord {
  id: number;
  name: string;
  potential: number | string;
  lv: number;
  skillLv: readonly number[];
  rank: number;
  star: number;
  talentSite: number;
  jobSite: number;
}

interface TroopRecord {
  id: number;
  lv: number;
  star: number;
  patk: number;
  pdef: number;
  pmaxhp: number;
  mcrit: number;
  mhit: number;
  talentSite: Record<string, number>;
}

/**
 * An item or resource that the player has spent or gained. `num` is the count, `after_num` the player's amount
 * afterwards.
 */
export interface CountedItem {
  type: number | string;
  id: number | string;
  name: string;
  num: number;
  after_num: number;
}

export interface DrawRecord {
  turnplate_type: string;
  turnplate_id: string;
  turnplate_times: number;
  turnplate_total_times: number;
  turnplate_result: CountedItem[];
  turnplate_cost: CountedItem[];
}

const CURRENCY = 'CNY';
/** All players are reported as profiles of the same type. */
const PROFILE_TYPE = 0;
/** Last value of each report `StatAccount`. */
const END_OF_ACCOUNT_REPORT = -1;
const HERO = '英雄';
const SHELL_CLASS_ANDROID = 'demo.JSBridge';
const SHELL_CLASS_IOS = 'AppDelegate_base';
const SHELL_CLASS_CORVAK = 'demo.MainActivity';

/**
 * Reports the player's actions to the analytics of the host page or the native app. Does nothing if neither of them has
 * analytics.
 */
export class QF_DataStatistics {
  private readonly bridge: ShellBridge | null;
  /**
   * Object of the app that receives game events on the distribution channel Corvak. On other channels `bridge` receives
   * them.
   */
  private readonly corvakActBridge: ShellBridge | null;

  constructor() {
    const { android, ios } = device();
    this.bridge = android
      ? ShellBridge.create(SHELL_CLASS_ANDROID, false)
      : ios
        ? ShellBridge.create(SHELL_CLASS_IOS, true)
        : null;
    this.corvakActBridge =
      android && String(hostPage.testchannel) === PlatformType.Corvak_Android
        ? ShellBridge.create(SHELL_CLASS_CORVAK, false)
        : null;
  }

  // Reports about login, player name and level

  /** Reports the player's login to the web page, the mini-game container or the app, whichever runs the game. */
  LoginSuccess(): void {
    const { charName, lv } = ManageBasis.CharData;
    const { page, container } = analytics();
    if (page) reportLoginOfPage(page);
    container?.login({ profileId: accountId(), name: charName, profileType: PROFILE_TYPE });
    this.callApp('StatAccount', accountId(), lv, nameOfLastServer(), charName, END_OF_ACCOUNT_REPORT);
  }

  ChangeName(): void {
    const name = ManageBasis.CharData.charName;
    const { page, container } = analytics();
    (page ?? container)?.update({ name });
    this.callApp('StatAccountName', name);
  }

  ChangeLv(): void {
    this.callApp('StatAccountLevel', ManageBasis.CharData.lv);
  }

  // Reports about payments

  /** Reports that the player has ordered a product. Only apps receive the `currency`; web pages count in `CURRENCY`. */
  ChargeRequest(
    orderId: string,
    productName: unknown,
    amount: number,
    gold: unknown,
    paymentType: unknown,
    currency = CURRENCY,
  ): void {
    const { page, container } = analytics();
    page?.orderPlaced(orderId, amount, CURRENCY);
    // The container expects the amount in hundredths.
    container?.orderPlaced(orderId, amount * 100, CURRENCY);
    this.callApp('StatChargeRequest', orderId, productName, amount, gold, paymentType, currency);
  }

  /**
   * Reports that an order has been paid. The parameters are those of `ChargeRequest`. Only apps receive the `currency`;
   * web pages count in `CURRENCY`.
   */
  ChargeSuccess(
    orderId: string,
    _productName: unknown,
    amount: number,
    _gold: unknown,
    paymentType: unknown,
    currency = CURRENCY,
  ): void {
    const { page, container } = analytics();
    page?.orderPaid(orderId, amount, CURRENCY);
    // The container expects the amount in hundredths.
    container?.orderPaid(orderId, amount * 100, CURRENCY);
    // Apps for iOS expect only the id of the order.
    if (device().ios) this.bridge?.call('StatChargeSuccess', orderId);
    else this.bridge?.call('StatChargeSuccess', orderId, accountId(), amount, currency, paymentType);
  }

  // Reports about opened and closed panels

  OpenPanel(panelId: number, className: string): void {
    if (className !== 'ComAnnounce') this.reportPanel('OpenPanel', '打开面板', panelId, className);
  }

  ClosePanel(panelId: number, className: string): void {
    this.reportPanel('ClosePanel', '关闭面板', panelId, className);
  }

  // Reports about game events, which only native apps receive

  /** Reports that the player has raised a hero. `reason` says by what, such as a level or a star. */
  HeroUpload(hero: HeroRecord, reason: string): void {
    this.reportEvent('hero_train', {
      hero_id: hero.id,
      hero_name: hero.name,
      hero_quality: hero.potential,
      hero_level: hero.lv,
      hero_skill: hero.skillLv.slice(0, 4).join('_'),
      hero_advanced_level: hero.rank,
      hero_star: hero.star,
      hero_talent: hero.talentSite,
      hero_class_level: hero.jobSite,
      hero_change_reason: reason,
    });
  }

  /** Reports that the player has raised a troop, with its attributes in percent of what they were at the beginning. */
  ArmyUpload(troop: TroopRecord, reason: string): void {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop.id);
    const percentOf = (initial: unknown, current: number) =>
      Number(initial) ? Math.floor((current / Number(initial)) * 100) : 0;
    // `mcrit` and `mhit` of a troop are called `pcrit` and `phit` in the table.
    this.reportEvent('guard_train', {
      guard_id: troop.id,
      guard_name: row?.name ?? '',
      guard_level: troop.lv,
      guard_star: troop.star,
      guard_attribute: [
        percentOf(row?.patk, troop.patk),
        percentOf(row?.pdef, troop.pdef),
        percentOf(row?.pmaxhp, troop.pmaxhp),
        percentOf(row?.pcrit, troop.mcrit),
        percentOf(row?.phit, troop.mhit),
      ].join('_'),
      guard_baptize_level: ManageBasis.classes.CampData.inst.RefreshLv ?? 0,
      guard_addition_level: talentsOf(troop),
      guard_change_reason: reason,
    });
  }

  /** Reports that the player has got a hero or a troop. `kind` says which of them. */
  HeroAmyGet(unit: { id: number; name?: string; potential?: number | string }, kind: string): void {
    const troop = kind === HERO ? null : TemplateReader.getTemplateById(TemplateReader.ARMY, unit.id);
    this.reportEvent('hero_get', {
      hero_type: kind,
      hero_id: unit.id,
      hero_name: troop?.name ?? unit.name,
      hero_quality: troop?.quality ?? unit.potential,
    });
  }

  TaskUpload(type: string, id: number | string, status: string): void {
    this.reportEvent('task', { task_type: type, task_id: id, task_status: status });
  }

  ShopUpload(type: string, id: string, cost: CountedItem[], get: CountedItem[]): void {
    this.reportEvent('shop', { shop_type: type, shop_id: id, shop_cost: cost, shop_get: get });
  }

  BuySuccessUpload(values: Values): void {
    this.reportEvent('buy', values);
  }

  /** Reports a turn of a wheel of fortune. Leaves out other fields that `draw` may have. */
  TurnplateUpload(draw: DrawRecord): void {
    const { turnplate_type, turnplate_id, turnplate_times, turnplate_total_times, turnplate_result, turnplate_cost } =
      draw;
    this.reportEvent('turnplate', {
      turnplate_type,
      turnplate_id,
      turnplate_times,
      turnplate_total_times,
      turnplate_result,
      turnplate_cost,
    });
  }

  BuildingUpload(key: number | string, level: number): void {
    this.reportEvent('building_start', { building_keyid: String(key), building_level: level });
  }

  TechonologyUpload(type: number | string, id: number | string, level: number): void {
    this.reportEvent('techonology_start', {
      techonology_type: String(type),
      techonology_id: String(id),
      techonology_level: level,
    });
  }

  LoginUpload(): void {
    this.reportEvent('@role_login');
  }

  CreateUpload(): void {
    this.reportEvent('role_create', {}, '?', ['role_id', 'zone_id', 'zone_name']);
  }

  HeartbeatUpload(): void {
    this.reportEvent('heartbeat', {}, '*', ['def_account_id', 'role_name', 'current_zone_id', 'power', 'power_rank']);
  }

  RoleLevelUpUpload(): void {
    this.reportEvent('role_level_up', {}, '*', ['role_level']);
  }

  /** Reports an opened or closed panel. During the tutorial the game's server receives a report too. */
  private reportPanel(name: 'OpenPanel' | 'ClosePanel', title: string, panelId: number, className: string): void {
    const { page, container } = analytics();
    page?.event(`${title}:${className}`, String(panelId));
    container?.event(name, name, { key1: panelId, key2: className });
    this.callApp(`Stat${name}`, panelId, className);
    if (SysGameConfig.GUIDE_ONGOING)
      ManageBasis.PlayerLogic?.sendPlayerLogPanel(`sd-${title} id:${panelId}  名称:${className}`);
  }

  /**
   * Sends a game event to the app's analytics, with the player's data. Keys in `prefixedKeys` are sent with the prefix:
   * with "?", the key `role_id` is sent as `?role_id`.
   */
  private reportEvent(name: string, values: Values = {}, prefix = '', prefixedKeys: readonly string[] = []): void {
    const isInApp = !!this.bridge;
    if (!isInApp) return;
    const record = { ...ManageBasis.SdkProcess.genBaseUploadData(), ...values };
    for (const key of prefixedKeys) {
      record[prefix + key] = record[key];
      delete record[key];
    }
    // The app of the distribution channel Corvak has an object of its own for game events.
    const receiver = this.corvakActBridge ?? this.bridge;
    receiver?.callPlain('PushEvent', name, record);
  }

  /** Calls a function of the native app. On iOS, several values are passed as one list. */
  private callApp(operation: string, ...values: unknown[]): void {
    if (device().ios && values.length > 1) this.bridge?.call(operation, values);
    else this.bridge?.call(operation, ...values);
  }
}

function device(): { android: boolean; ios: boolean } {
  return {
    android: SysGameConfig.EquipmentPlatform === EquipmentPlatformType.android,
    ios: SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios,
  };
}

/** Name of the server where this account has logged in last on this device. */
function nameOfLastServer(): string {
  const account = LoginLogic.PlayerLoginInfo?.passport;
  const serverId = storage.getText(`${LoginLogic.GAME_STORAGE_SERVAR_ID}:${account}`);
  return LoginLogic.serverList?.find(({ id }) => String(id) === serverId)?.name ?? '';
}

/**
 * Reports a login on a web page, with the parts of the browser's user agent between each "/". In "Mozilla/5.0 (Windows)
 * AppleWebKit/537.36 (KHTML) Chrome/120.0 Safari/537.36", the second part is "5.0 (Windows) AppleWebKit".
 */
function reportLoginOfPage(page: Analytics): void {
  const userAgent = globalThis.navigator?.userAgent ?? '';
  const parts = userAgent ? userAgent.split('/') : ['', '', '', ''];
  const [, second = '', third = '', fourth = '', fifth = ''] = parts;
  page.login({
    profileId: accountId(),
    profileType: PROFILE_TYPE,
    name: ManageBasis.CharData.charName,
    property1: second,
    property2: third,
    property3: fourth,
    property4: fifth,
    property5: userAgent,
  });
  page.event('系统信息', userAgent, [...parts, userAgent]);
  page.event(`系统信息:${second}`);
  page.event(`浏览器信息:${third}/${fourth}/${fifth}`);
  page.event(`userAgent信息:${userAgent}`);
}

/** Returns star and level of a troop's talents. 1203 means two stars and level 3; the thousands do not matter here. */
function talentsOf({ talentSite }: TroopRecord): { type: string; star: number; level: number }[] {
  return Object.entries(talentSite)
    .filter(([, value]) => value)
    .sort(([a], [b]) => Number(a) - Number(b))
    .map(([type, value]) => ({ type, star: Math.floor((value % 1000) / 100), level: value % 100 }));
}

/** Analytics of the web page or of the mini-game container around the game. Native apps have neither. */
function analytics(): { page?: Analytics; container?: Analytics } {
  if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) return {};
  return SysGameConfig.PcPlatform === PcPlatformSubtype.Game
    ? { page: hostPage.pageAnalytics }
    : { container: hostPage.containerAnalytics };
}

function accountId(): string {
  return `${hostPage.testchannel ?? ''}-${ManageBasis.CharData.playerUid}`;
}
