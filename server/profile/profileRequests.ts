/*
 * Handles the icon, gift codes, the phone reward and the settings of a player. One-time rewards
 * all follow the same order: check the conditions, record the claim in the player's saved data,
 * then hand the reward to `give`. Settings are stored by number, and the numbers above 8 are troop
 * types with their own merging rule.
 */
import { PlatformType } from '../../src/core/PlatformType';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { newestLocks } from '../../src/hero/troops/lockRules';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { preferencesOf } from '../player/preferences';
import { hasApps, profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, setting } from '../core/tables';

// Requests for what the player says about himself, and gift codes

const UNKNOWN_CODE_TEXT = 1011009;
const USED_CODE_TEXT = 1011010;
/** The gift code for players who follow the official account. */
const FOLLOWER_CODE = 'FOLLOWER';

/** Each player can redeem each code once. */
const CODES: Record<string, string> = {
  WELCOME: '3:10001:200,3:20078:10,3:20091:10',
  HEROES2026: '3:20092:20,3:10002:50000',
};

/** Three of each item that can be used, and equipment for every place. */
const CODES_OF_DEVELOPERS: typeof CODES = {
  SATCHEL:
    [
      30101, 30102, 30103, 30104, 30105, 30106, 30107, 30108, 30109, 30110, 30112, 30113, 30114, 30115, 30116, 30117,
      30118,
    ]
      .map((id) => `3:${id}:3`)
      .join(',') + ',3:30111:25',
  ARMOURY: [
    ...[1, 2, 3, 4, 5, 6, 7, 8].flatMap((place) => [`3:${430010 + place}:1`, `3:${450020 + place}:1`]),
    ...[500011, 500012, 500021, 500022, 500031, 500032].map((id) => `3:${id}:20`),
    ...[1, 2, 3, 4, 5, 6].map((kind) => `3:110${kind}01:9`),
  ].join(','),
};

on('ProtoPlayer_PlayerChangeIconReq', ({ iconId }, { player }) => {
  // The icon is the id of a hero, and the player must have that hero.
  need(
    Object.values(heroesOf(player)).some((hero) => hero.id === iconId),
    Text.HERO_NOT_AVAILABLE,
  );
  profileOf(player).icon = iconId;
});

on('ProtoPlayer_PlayerActivateGiftReq', ({ code }, context) => {
  // The trimmed capital form is both looked up and remembered, so " welcome " and "WELCOME" count
  // as the same code.
  const key = code.trim().toUpperCase();
  const used = context.player.slice('giftCodes', () => ({ codes: [] as string[] }));
  const isFollower = key === FOLLOWER_CODE;
  const codes = context.server.forDevelopers ? { ...CODES, ...CODES_OF_DEVELOPERS } : CODES;
  // The follower code stands in neither table, so it needs its own exception here and takes its
  // reward from a setting below.
  need(isFollower || Object.hasOwn(codes, key), UNKNOWN_CODE_TEXT);
  need(!used.codes.includes(key), USED_CODE_TEXT);
  used.codes.push(key);
  // This flag goes into the profile in addition to the list of used codes.
  if (isFollower) profileOf(context.player).hasFollowGift = true;
  give(context, isFollower ? setting(Setting.FOLLOW_GIFT) : codes[key]);
  return { quilloGift: isFollower };
});

on('ProtoPlayer_PlayerBindPhoneRewardReq', (_request, context) => {
  const profile = profileOf(context.player);
  // Without apps the request is refused before the check for an earlier claim, so nothing is
  // marked as claimed.
  need(hasApps(context.server));
  need(!profile.hasPhoneGift, Text.CLAIMED);
  profile.hasPhoneGift = true;
  give(
    context,
    setting(
      profile.edition === Number(PlatformType.Corvak_Android)
        ? Setting.BOUND_PHONE_GIFT_OF_CORVAK
        : Setting.BOUND_PHONE_GIFT,
    ),
  );
});

// Object keys are text, so each type is turned back into a number for the reply.
on('ProtoServer_SystemConfigurationReq', (_request, { player }) => ({
  systemConfiguration: Object.entries(preferencesOf(player)).map(([type, checkStatus]) => ({
    defineType: Number(type),
    checkStatus,
  })),
}));

on('ProtoServer_SetSystemConfigurationReq', ({ defineType, checkStatus }, { player }) => {
  const preferences = preferencesOf(player);
  const isTroopType = defineType > 8;
  // A troop type must exist in the `ARMY` table. Types up to 8 skip this lookup.
  need(!isTroopType || row('ARMY', defineType));
  // For troops, the new value is combined with the stored one, or with 0 at first. Other settings
  // are simply replaced. The reply therefore returns the stored result, which can differ from what
  // was sent.
  preferences[defineType] = isTroopType ? newestLocks(preferences[defineType] ?? 0, checkStatus) : checkStatus;
  return { systemConfiguration: { defineType, checkStatus: preferences[defineType] } };
});
