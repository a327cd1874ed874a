// Written by `npm run proto` from src/proto/schema.
import { assigned, begin, bool, double, finish, float, int32, int64, text, uint32, writers } from '../write';

/**
 * Appends one message in protobuf wire form to output held by the '../write' helpers. No buffer is
 * passed in and nothing is returned, so the order of the calls is the order of the bytes.
 * Field-carrying writers below share this pattern: read a property once into v, decide whether the
 * field is present, then give a typed helper the tag and the value. m has to be an object, because
 * reading a property of null or undefined throws.
 */
function ProtoActivity_ActArenaAtkGroupC(m: any): void {
  let v;
  // The first helper argument is a ready-made protobuf tag: field number times 8 plus wire type.
  // Here 8 is 1 * 8 + 0, field 1 as a varint, while 42 further down is 5 * 8 + 2, field 5 as
  // length-delimited data. A truthy value is written at once. A falsy one (0, '', false, null,
  // undefined) is written only if assigned() returns truthy, judging from the value, the message
  // and the property name.
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.teamId) || assigned(v, m, 'teamId')) uint32(16, v);
  if ((v = m.heroTid) || assigned(v, m, 'heroTid')) uint32(24, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(32, v);
  // Repeated strings get one tagged field per element, since protobuf packs only numeric types. A
  // missing list is skipped and an empty one loops zero times, so both produce no bytes. Elements
  // are not tested one by one: an empty string in the list still goes out and keeps its position.
  // The property has to be an array, because a bare string would be iterated character by
  // character.
  if (v = m.infos) for (const one of v) text(42, one);
}

function ProtoActivity_ActArenaLogC(m: any): void {
  let v;
  if ((v = m.landId) || assigned(v, m, 'landId')) uint32(8, v);
  // params is a single string in this message. ProtoChat_ChatMessage has a property of the same
  // name that is a list of strings, so the expected shape depends on the message and cannot be
  // judged from the property name.
  if ((v = m.params) || assigned(v, m, 'params')) text(18, v);
}

function ProtoActivity_ActArenaMyGroupC(m: any): void {
  let v;
  if ((v = m.teamId) || assigned(v, m, 'teamId')) uint32(8, v);
  // Packed list: one tag and one length cover all the numbers, and 0 is passed where a tag would
  // go because packed elements carry none. The length test skips a missing or an empty list, so no
  // zero-length field is emitted. Zeros inside a non-empty list are still written, which keeps the
  // later elements in place.
  if ((v = m.times)?.length) { const start = begin(18); for (const one of v) int64(0, one); finish(start); }
  if ((v = m.teamstr) || assigned(v, m, 'teamstr')) text(26, v);
}

/**
 * Field numbers belong to the message, not to the property name. playerUid is field 4 here (tag
 * 32) but field 1 (tag 8) in ProtoActivity_ActArenaAtkGroupC, so a line copied between writers
 * needs its tag checked as well as its helper.
 */
function ProtoActivity_ActArenaRankC(m: any): void {
  let v;
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(8, v);
  if ((v = m.point) || assigned(v, m, 'point')) uint32(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(32, v);
}

/**
 * Thirteen independent optional fields, numbered 1 to 13 without a gap; the last tag, 106, is 13 *
 * 8 + 2. The properties sent with text(), such as hps and info, are passed on as they stand, so
 * any joining or formatting has to be done before this call.
 */
function ProtoActivity_ActArenaTargetC(m: any): void {
  let v;
  if ((v = m.target) || assigned(v, m, 'target')) text(10, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.teamId) || assigned(v, m, 'teamId')) uint32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.heroTid) || assigned(v, m, 'heroTid')) uint32(40, v);
  if ((v = m.hps) || assigned(v, m, 'hps')) text(50, v);
  if ((v = m.winTime) || assigned(v, m, 'winTime')) int64(56, v);
  if ((v = m.winCount) || assigned(v, m, 'winCount')) uint32(64, v);
  if ((v = m.gs) || assigned(v, m, 'gs')) int64(72, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(80, v);
  if ((v = m.factionPre) || assigned(v, m, 'factionPre')) text(90, v);
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(98, v);
  if ((v = m.info) || assigned(v, m, 'info')) text(106, v);
}

/**
 * Root of the activity messages: it writes its own scalars and hands two parts to other writers,
 * one for the result and one for the player's own state. Those functions are declared further
 * down, which works because function declarations are hoisted, so the order of the functions in
 * the module does not matter.
 */
function ProtoActivity_ActivityBaseInfo(m: any): void {
  let v;
  if ((v = m.activityId) || assigned(v, m, 'activityId')) int32(8, v);
  if ((v = m.planid) || assigned(v, m, 'planid')) uint32(16, v);
  if ((v = m.startTime) || assigned(v, m, 'startTime')) int64(24, v);
  if ((v = m.endTime) || assigned(v, m, 'endTime')) int64(32, v);
  if ((v = m.status) || assigned(v, m, 'status')) uint32(40, v);
  if ((v = m.showTime) || assigned(v, m, 'showTime')) int64(48, v);
  // A nested message is a length-delimited field, and its length stands before its content on the
  // wire. begin() therefore opens the field with the tag, the nested writer appends the body, and
  // finish() closes it using the value begin() returned. Moving a write across either call would
  // put it in the wrong message. Tag 58 is 7 * 8 + 2, field 7.
  if ((v = m.resultInfo) || assigned(v, m, 'resultInfo')) { const start = begin(58); ProtoActivity_ActivityResultInfo(v); finish(start); }
  if ((v = m.selfInfo) || assigned(v, m, 'selfInfo')) { const start = begin(66); ProtoActivity_ActivitySelfInfo(v); finish(start); }
  if ((v = m.index) || assigned(v, m, 'index')) uint32(72, v);
  if ((v = m.defineId) || assigned(v, m, 'defineId')) uint32(80, v);
  // false is falsy, so it does not take the fast path; assigned() decides whether an explicit
  // false is sent or the field is left out. true is written directly.
  if ((v = m.isGm) || assigned(v, m, 'isGm')) bool(88, v);
  if ((v = m.worldLv) || assigned(v, m, 'worldLv')) uint32(96, v);
}

/**
 * price and oldPrice are strings here, unlike the price in the auction messages, which goes
 * through uint32(). rewards is likewise one string and not a list, so it produces a single field
 * 5.
 */
function ProtoActivity_ActivityGmReward(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.aim) || assigned(v, m, 'aim')) uint32(16, v);
  if ((v = m.oldPrice) || assigned(v, m, 'oldPrice')) text(26, v);
  if ((v = m.price) || assigned(v, m, 'price')) text(34, v);
  if ((v = m.rewards) || assigned(v, m, 'rewards')) text(42, v);
  if ((v = m.limit) || assigned(v, m, 'limit')) uint32(48, v);
}

/**
 * Used as the map value type by two parents, ProtoActivity_ActivityResultInfo for missionRecords
 * and ProtoActivity_ActivitySelfInfo for detailInfos. A change to its fields alters both. Both
 * progress properties are strings, while status and leftnum are numbers.
 */
function ProtoActivity_ActivityProcInfo(m: any): void {
  let v;
  if ((v = m.proc) || assigned(v, m, 'proc')) text(10, v);
  if ((v = m.totalproc) || assigned(v, m, 'totalproc')) text(18, v);
  if ((v = m.status) || assigned(v, m, 'status')) uint32(24, v);
  if ((v = m.leftnum) || assigned(v, m, 'leftnum')) uint32(32, v);
}

/**
 * Every field here is a collection, so an object with none of them set encodes to zero bytes. The
 * lines show the collection forms used in this module: repeated strings, packed numbers, maps with
 * scalar values, maps with message values and repeated messages.
 */
function ProtoActivity_ActivityResultInfo(m: any): void {
  let v;
  if (v = m.record) for (const one of v) text(10, one);
  if ((v = m.payPlayers)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
  // A protobuf map is a repeated entry message with the key as field 1 and the value as field 2.
  // Tag 10 is the string key, tag 16 the varint value. Each property of the object becomes its own
  // begin/finish pair, and a value of 0 is still written because entries are not tested for
  // presence. A plain object is expected: Object.keys() on a Map instance returns nothing.
  if (v = m.otherInfo) for (const key of Object.keys(v)) { const start = begin(26); text(10, key); int64(16, v[key]); finish(start); }
  // Two length-delimited levels are open at once: the map entry (tag 34) and inside it the message
  // value (tag 18, field 2). The inner start shadows the outer one only within its own braces, so
  // the first finish() closes the value and the second closes the entry. Without that block the
  // two declarations would clash. Object.keys() yields strings, so uint32() receives '7' rather
  // than 7 for a key of 7.
  if (v = m.templateRankMap) for (const key of Object.keys(v)) { const start = begin(34); uint32(8, key); { const start = begin(18); ProtoActivity_TemplateRanks(v[key]); finish(start); } finish(start); }
  // Each element gets its own tag and length, so a reader can tell where one score ends and the
  // next begins. An element that is null or undefined would make the nested writer throw on its
  // first property read.
  if (v = m.factionScore) for (const one of v) { const start = begin(42); ProtoActivity_FactionScore(one); finish(start); }
  // The keys go through int32() here, where the other numeric-key maps of this message use
  // uint32(), so a key such as '-1' is within the type's range. Object.keys() lists non-negative
  // integer keys in ascending order and then the other keys in insertion order, which fixes the
  // order of the entries.
  if (v = m.resultRecord) for (const key of Object.keys(v)) { const start = begin(50); int32(8, key); { const start = begin(18); ProtoActivity_ResultRecord(v[key]); finish(start); } finish(start); }
  if (v = m.stoleRecord) for (const one of v) text(58, one);
  if (v = m.missionRecords) for (const key of Object.keys(v)) { const start = begin(66); uint32(8, key); { const start = begin(18); ProtoActivity_ActivityProcInfo(v[key]); finish(start); } finish(start); }
}

/**
 * Counterpart of the result message under ProtoActivity_ActivityBaseInfo, again made only of
 * collections. detailInfos and gmRewards carry whole messages as map values, while the others
 * carry numbers or strings.
 */
function ProtoActivity_ActivitySelfInfo(m: any): void {
  let v;
  if (v = m.detailInfos) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); { const start = begin(18); ProtoActivity_ActivityProcInfo(v[key]); finish(start); } finish(start); }
  // otherInfo also exists in ProtoActivity_ActivityResultInfo, but there its values are written
  // with int64(). Here they are uint32, so a value above 4294967295 lies outside the range of this
  // field though it would fit the other.
  if (v = m.otherInfo) for (const key of Object.keys(v)) { const start = begin(18); text(10, key); uint32(16, v[key]); finish(start); }
  if ((v = m.selfRecord)?.length) { const start = begin(26); for (const one of v) uint32(0, one); finish(start); }
  if (v = m.gmRewards) for (const key of Object.keys(v)) { const start = begin(34); uint32(8, key); { const start = begin(18); ProtoActivity_ActivityGmReward(v[key]); finish(start); } finish(start); }
  if (v = m.replaceStr) for (const one of v) text(42, one);
  // Both halves of the entry are strings, hence tags 10 and 18. For { a: 'b' } the entry body is
  // six bytes, 0a 01 61 12 01 62, and the outer tag 50 and the length 6 go in front of it.
  if (v = m.tempStr) for (const key of Object.keys(v)) { const start = begin(50); text(10, key); text(18, v[key]); finish(start); }
}

/**
 * reachNum is a 64-bit field, while id and state are 32-bit. ProtoFaction_LvMission has the same
 * three properties but puts reachNum at field 2 and state at field 3, so the two encodings are not
 * interchangeable.
 */
function ProtoActivity_CoupleMission(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(16, v);
  if ((v = m.reachNum) || assigned(v, m, 'reachNum')) int64(24, v);
}

function ProtoActivity_EpicTask(m: any): void {
  let v;
  if ((v = m.tp) || assigned(v, m, 'tp')) uint32(8, v);
  if ((v = m.start) || assigned(v, m, 'start')) int64(16, v);
  if ((v = m.end) || assigned(v, m, 'end')) int64(24, v);
}

/**
 * Leaf message repeated under ProtoActivity_ActivityResultInfo. The score uses int64(), so totals
 * beyond the 32-bit range fit the field; factionId is limited to uint32.
 */
function ProtoActivity_FactionScore(m: any): void {
  let v;
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(8, v);
  if ((v = m.score) || assigned(v, m, 'score')) int64(16, v);
  if ((v = m.ts) || assigned(v, m, 'ts')) int64(24, v);
}

/**
 * A gift group with its gifts nested under infos. startTime is uint32 in this message but int64 in
 * ProtoActivity_ActivityBaseInfo. Since uint32 ends at 4294967295, a present-day epoch time
 * counted in milliseconds would not fit here.
 */
function ProtoActivity_PayGiftGroup(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.startTime) || assigned(v, m, 'startTime')) uint32(16, v);
  if ((v = m.times) || assigned(v, m, 'times')) uint32(24, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(32, v);
  // In this message infos is a list of objects, each passed to ProtoActivity_PayGiftGroupInfo. In
  // ProtoActivity_ActArenaAtkGroupC the property with the same name holds plain strings.
  if (v = m.infos) for (const one of v) { const start = begin(42); ProtoActivity_PayGiftGroupInfo(one); finish(start); }
  if ((v = m.isFirst) || assigned(v, m, 'isFirst')) bool(48, v);
}

/**
 * Carries its own id, state and uid in addition to those of the enclosing group. The two sets
 * cannot be confused on the wire, because everything written here lies inside the length that the
 * parent opened with tag 42.
 */
function ProtoActivity_PayGiftGroupInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(16, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(24, v);
  if ((v = m.extraItem) || assigned(v, m, 'extraItem')) text(34, v);
  if ((v = m.planid) || assigned(v, m, 'planid')) uint32(40, v);
}

/**
 * open and receive are written with uint32() and not with bool(), so they are numeric fields and
 * can hold values beyond 0 and 1. Only invalidTime is 64-bit.
 */
function ProtoActivity_RecruitSubscribe(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.open) || assigned(v, m, 'open')) uint32(16, v);
  if ((v = m.receive) || assigned(v, m, 'receive')) uint32(24, v);
  if ((v = m.surplusDay) || assigned(v, m, 'surplusDay')) uint32(32, v);
  if ((v = m.invalidTime) || assigned(v, m, 'invalidTime')) int64(40, v);
}

function ProtoActivity_ResourceRecovery(m: any): void {
  let v;
  if ((v = m.functionId) || assigned(v, m, 'functionId')) uint32(8, v);
  if ((v = m.resources) || assigned(v, m, 'resources')) text(18, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(24, v);
}

/**
 * Map value type of resultRecord in ProtoActivity_ActivityResultInfo. It combines a
 * string-to-int64 map (field 1) with a list of ranking rows (field 2). The rows use the same
 * writer as ProtoActivity_TemplateRanks, so a row has one layout in both places.
 */
function ProtoActivity_ResultRecord(m: any): void {
  let v;
  if (v = m.otherInfo) for (const key of Object.keys(v)) { const start = begin(10); text(10, key); int64(16, v[key]); finish(start); }
  if (v = m.templateRank) for (const one of v) { const start = begin(18); ProtoActivity_TemplateRank(one); finish(start); }
}

/**
 * Ranking row with eleven optional fields. A message with the same short name exists in
 * ProtoCrossRank and differs: icon is field 3 in both, but as a varint here (tag 24) and as a
 * string there (tag 26). Bytes from one cannot be read as the other.
 */
function ProtoActivity_TemplateRank(m: any): void {
  let v;
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(24, v);
  if ((v = m.param) || assigned(v, m, 'param')) text(34, v);
  if ((v = m.addData) || assigned(v, m, 'addData')) text(42, v);
  if ((v = m.ch) || assigned(v, m, 'ch')) uint32(48, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(58, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(64, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(72, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(82, v);
  if ((v = m.param1) || assigned(v, m, 'param1')) text(90, v);
}

/**
 * Holds a ranking list together with one separate row. Field 1 repeats once per row and field 2
 * occurs at most once, and both bodies come from ProtoActivity_TemplateRank; only the tag, 10 or
 * 18, tells a reader which is which.
 */
function ProtoActivity_TemplateRanks(m: any): void {
  let v;
  if (v = m.templateRank) for (const one of v) { const start = begin(10); ProtoActivity_TemplateRank(one); finish(start); }
  // An object is truthy even when it has no properties, so own = {} is written as a present but
  // empty message: tag 18 followed by length 0. Leaving the field out requires own itself to be
  // unset.
  if ((v = m.own) || assigned(v, m, 'own')) { const start = begin(18); ProtoActivity_TemplateRank(v); finish(start); }
  if ((v = m.type) || assigned(v, m, 'type')) uint32(24, v);
}

/**
 * auctionStatus goes through int64() although it is named like the status fields that other
 * messages send as uint32. In this message price is field 4, whereas
 * ProtoAuction_PlayerAuctionInfo has it at field 3.
 */
function ProtoAuction_AuctionInfo(m: any): void {
  let v;
  if ((v = m.auctionUid) || assigned(v, m, 'auctionUid')) int64(8, v);
  if ((v = m.auctionId) || assigned(v, m, 'auctionId')) uint32(16, v);
  if ((v = m.auctionPlayerUid) || assigned(v, m, 'auctionPlayerUid')) int64(24, v);
  if ((v = m.price) || assigned(v, m, 'price')) uint32(32, v);
  if ((v = m.auctionStatus) || assigned(v, m, 'auctionStatus')) int64(40, v);
}

/**
 * The player's side of an auction, with its own key in field 1. Both status properties and the end
 * time are 64-bit, while auctionId, price and auctionType are 32-bit. The item itself travels as
 * one preformatted string in field 8.
 */
function ProtoAuction_PlayerAuctionInfo(m: any): void {
  let v;
  if ((v = m.playerAuctionUid) || assigned(v, m, 'playerAuctionUid')) int64(8, v);
  if ((v = m.auctionId) || assigned(v, m, 'auctionId')) uint32(16, v);
  if ((v = m.price) || assigned(v, m, 'price')) uint32(24, v);
  if ((v = m.auctionStatus) || assigned(v, m, 'auctionStatus')) int64(32, v);
  if ((v = m.auctionEndTime) || assigned(v, m, 'auctionEndTime')) int64(40, v);
  if ((v = m.receiveAuctionStatus) || assigned(v, m, 'receiveAuctionStatus')) int64(48, v);
  if ((v = m.auctionType) || assigned(v, m, 'auctionType')) uint32(56, v);
  if ((v = m.auctionItemStr) || assigned(v, m, 'auctionItemStr')) text(66, v);
}

/**
 * Leaf message written once per element of armyStunt in ProtoBarracks_SoldierInfo. A site of 0 is
 * falsy, so whether it appears depends on assigned().
 */
function ProtoBarracks_ArmyStunt(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.site) || assigned(v, m, 'site')) uint32(16, v);
}

/**
 * One soldier record with scalars, packed lists, two maps and a nested list. Writes run in
 * ascending field order from 1 to 25. From field 16 on the tag exceeds 127 and needs two bytes as
 * a varint, so the fields up to 15 are the cheaper ones to send.
 */
function ProtoBarracks_SoldierInfo(m: any): void {
  let v;
  if ((v = m.soldierId) || assigned(v, m, 'soldierId')) uint32(8, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(16, v);
  if ((v = m.soldierExp) || assigned(v, m, 'soldierExp')) uint32(24, v);
  if ((v = m.skills)?.length) { const start = begin(34); for (const one of v) uint32(0, one); finish(start); }
  if ((v = m.patk) || assigned(v, m, 'patk')) uint32(40, v);
  if ((v = m.pdef) || assigned(v, m, 'pdef')) uint32(48, v);
  if ((v = m.php) || assigned(v, m, 'php')) uint32(56, v);
  // Tag 69 is 8 * 8 + 5: field 8 with wire type 5, a fixed 32-bit value. It always costs four
  // bytes after the tag, and it keeps only single precision, so a JavaScript number such as 0.1 is
  // rounded when stored.
  if ((v = m.phit) || assigned(v, m, 'phit')) float(69, v);
  if ((v = m.pcrit) || assigned(v, m, 'pcrit')) float(77, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(80, v);
  if ((v = m.refExp) || assigned(v, m, 'refExp')) uint32(88, v);
  if ((v = m.refLv) || assigned(v, m, 'refLv')) uint32(96, v);
  if ((v = m.ithero) || assigned(v, m, 'ithero')) int64(104, v);
  if ((v = m.sk) || assigned(v, m, 'sk')) uint32(112, v);
  if ((v = m.power) || assigned(v, m, 'power')) uint32(120, v);
  // First tag of this message that needs two bytes: 130 is 16 * 8 + 2 and is encoded as 82 01. The
  // entry tags inside start again from field 1, because an entry is a message of its own.
  if (v = m.prop) for (const key of Object.keys(v)) { const start = begin(130); text(10, key); int64(16, v[key]); finish(start); }
  // Differs from prop above in its value type: uint32 here, int64 there. Values outside 0 to
  // 4294967295 belong in a 64-bit map, so the two objects cannot simply be swapped.
  if (v = m.propS) for (const key of Object.keys(v)) { const start = begin(138); text(10, key); uint32(16, v[key]); finish(start); }
  if ((v = m.soldierUid) || assigned(v, m, 'soldierUid')) int64(144, v);
  if ((v = m.soldierStatus) || assigned(v, m, 'soldierStatus')) text(154, v);
  // The bare lists carry no keys, so the position of an element is all that identifies it.
  // Dropping a zero before the call would shift every later value; the loop therefore writes each
  // element as it is.
  if ((v = m.propvalue)?.length) { const start = begin(162); for (const one of v) int64(0, one); finish(start); }
  // propsvalue is packed as uint32 in this message but as int64 in ProtoHero_HeroInfo. The wire
  // type of the list is the same, so only the schema tells a reader how to interpret the numbers.
  if ((v = m.propsvalue)?.length) { const start = begin(170); for (const one of v) uint32(0, one); finish(start); }
  if ((v = m.wakenId) || assigned(v, m, 'wakenId')) uint32(176, v);
  if (v = m.armyStunt) for (const one of v) { const start = begin(186); ProtoBarracks_ArmyStunt(one); finish(start); }
  // Tag 202 is field 25, while the previous line wrote field 23 with tag 186. Nothing is written
  // for field 24. The tags are explicit, so a gap has no effect on the neighbours, but closing it
  // would change the number a reader looks for.
  if ((v = m.phantomBodyInfo) || assigned(v, m, 'phantomBodyInfo')) text(202, v);
}

/**
 * endTime is int32 in this message, so it cannot go above 2147483647. Most other endTime
 * properties in this module use uint32 or int64, which makes the helper worth checking before a
 * value is copied across.
 */
function ProtoBuff_Buff(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.endTime) || assigned(v, m, 'endTime')) int32(16, v);
  if ((v = m.heroUidStr) || assigned(v, m, 'heroUidStr')) text(26, v);
}

/**
 * Wrapper that gives a list a message of its own. With no buffs it writes nothing, so a reader
 * cannot tell an empty list from one that was never set.
 */
function ProtoBuff_BuffList(m: any): void {
  let v;
  if (v = m.buff) for (const one of v) { const start = begin(10); ProtoBuff_Buff(one); finish(start); }
}

/**
 * A ranking entry together with the heroes used. heroInfo goes to ProtoCampaign_HeroInfo once per
 * hero; the order of the array is kept, and nothing is sorted or limited here.
 */
function ProtoCampaign_ArenaRankUser(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.ranking) || assigned(v, m, 'ranking')) uint32(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(32, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(40, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(50, v);
  if (v = m.heroInfo) for (const one of v) { const start = begin(58); ProtoCampaign_HeroInfo(one); finish(start); }
  if ((v = m.level) || assigned(v, m, 'level')) uint32(64, v);
}

/**
 * rankChange uses int32(), so a drop in rank can be sent as a negative number. Protobuf
 * sign-extends a negative int32 to 64 bits, so -1 takes ten bytes while +1 takes one. The two
 * Valid properties are strings, not booleans.
 */
function ProtoCampaign_ArenaWarReport(m: any): void {
  let v;
  if ((v = m.reUid) || assigned(v, m, 'reUid')) uint32(8, v);
  if ((v = m.oppositeName) || assigned(v, m, 'oppositeName')) text(18, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.challengeValid) || assigned(v, m, 'challengeValid')) text(34, v);
  if ((v = m.winValid) || assigned(v, m, 'winValid')) text(42, v);
  if ((v = m.rankChange) || assigned(v, m, 'rankChange')) int32(48, v);
  if ((v = m.battTime) || assigned(v, m, 'battTime')) int64(56, v);
  if ((v = m.reportId) || assigned(v, m, 'reportId')) uint32(64, v);
  if ((v = m.battleType) || assigned(v, m, 'battleType')) uint32(72, v);
}

function ProtoCampaign_CampaignBatBase(m: any): void {
  let v;
  if ((v = m.idStr) || assigned(v, m, 'idStr')) text(10, v);
  // Numeric key and numeric value give entry tags 8 and 16. For { 7: 3 } the entry body is 08 07
  // 10 03, four bytes, and the whole field becomes 12 04 08 07 10 03, where 12 is the outer tag 18
  // in hexadecimal.
  if (v = m.skills) for (const key of Object.keys(v)) { const start = begin(18); uint32(8, key); uint32(16, v[key]); finish(start); }
  if (v = m.intMap) for (const key of Object.keys(v)) { const start = begin(26); text(10, key); uint32(16, v[key]); finish(start); }
}

/**
 * isPlayer and cardshow are sent as uint32 and not as booleans. The message embeds one
 * ProtoCampaign_CampaignBatBase per key of baseMap, and each of those contains maps of its own.
 */
function ProtoCampaign_CampaignBatBaseInfo(m: any): void {
  let v;
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(8, v);
  if ((v = m.zhanguLv) || assigned(v, m, 'zhanguLv')) uint32(16, v);
  if ((v = m.dmgRate) || assigned(v, m, 'dmgRate')) uint32(24, v);
  if ((v = m.isPlayer) || assigned(v, m, 'isPlayer')) uint32(32, v);
  if ((v = m.boomLv) || assigned(v, m, 'boomLv')) uint32(40, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(48, v);
  if ((v = m.cardshow) || assigned(v, m, 'cardshow')) uint32(56, v);
  // Here the value of each entry is a full message that opens further entries. This stays
  // consistent because every level closes what it opened before returning: the nested writer's
  // finish() calls have all run by the time the value and then the entry are closed.
  if (v = m.baseMap) for (const key of Object.keys(v)) { const start = begin(66); uint32(8, key); { const start = begin(18); ProtoCampaign_CampaignBatBase(v[key]); finish(start); } finish(start); }
  if ((v = m.speProps) || assigned(v, m, 'speProps')) text(74, v);
  if ((v = m.armyNum) || assigned(v, m, 'armyNum')) uint32(80, v);
  if ((v = m.homeLv) || assigned(v, m, 'homeLv')) uint32(88, v);
}

/**
 * Hero and army share one layout and one writer. Field 1 against field 2 is the only thing that
 * separates them on the wire, so exchanging the tags would silently exchange the two. Either may
 * be absent on its own.
 */
function ProtoCampaign_CampaignHeroAndArmyInfo(m: any): void {
  let v;
  if ((v = m.heroInfo) || assigned(v, m, 'heroInfo')) { const start = begin(10); ProtoCampaign_HeroBattleInfo(v); finish(start); }
  if ((v = m.armyInfo) || assigned(v, m, 'armyInfo')) { const start = begin(18); ProtoCampaign_HeroBattleInfo(v); finish(start); }
  if ((v = m.pos) || assigned(v, m, 'pos')) uint32(24, v);
}

function ProtoCampaign_ClassicInstanceChapter(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.open) || assigned(v, m, 'open')) uint32(16, v);
  if ((v = m.pass) || assigned(v, m, 'pass')) uint32(24, v);
  // heros maps a numeric key to a string, giving entry tags 8 and 18. Even an empty string is
  // written as a value, since presence is not tested inside an entry.
  if (v = m.heros) for (const key of Object.keys(v)) { const start = begin(34); uint32(8, key); text(18, v[key]); finish(start); }
}

/**
 * heroId and soldierId are int64 here although ProtoCampaign_HeroInfo sends its id and soldierId
 * as uint32. Hit points and mp are doubles, so fractions survive.
 */
function ProtoCampaign_DefenseHero(m: any): void {
  let v;
  if ((v = m.heroUid) || assigned(v, m, 'heroUid')) int64(8, v);
  if ((v = m.heroId) || assigned(v, m, 'heroId')) int64(16, v);
  // Tag 25 is 3 * 8 + 1: field 3 with wire type 1, a fixed 64-bit value. Each double costs eight
  // bytes after its tag whatever its size. An hp of 0 is falsy, so assigned() settles whether it
  // is sent, and a reader that finds no field falls back to its default.
  if ((v = m.hp) || assigned(v, m, 'hp')) double(25, v);
  if ((v = m.mp) || assigned(v, m, 'mp')) double(33, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(40, v);
  if ((v = m.level) || assigned(v, m, 'level')) uint32(48, v);
  if ((v = m.soldierUid) || assigned(v, m, 'soldierUid')) int64(56, v);
  if ((v = m.soldierHp) || assigned(v, m, 'soldierHp')) double(65, v);
  if ((v = m.soldierId) || assigned(v, m, 'soldierId')) int64(72, v);
  if ((v = m.heroQuality) || assigned(v, m, 'heroQuality')) uint32(80, v);
}

/**
 * icon and nowPass use int32(), whereas icon is uint32 in ProtoCampaign_ArenaRankUser.
 * Non-negative values up to 2147483647 have the same bytes under both types; they differ for
 * values beyond that and for negative ones.
 */
function ProtoCampaign_EndlessPassInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) int32(24, v);
  if ((v = m.nowPass) || assigned(v, m, 'nowPass')) int32(32, v);
}

/**
 * Shares its layout with ProtoCampaign_FbWestRankUser up to field 7. Only the property feeding
 * field 3 differs, highPass here and hstar there, and the other writer adds a field 8.
 */
function ProtoCampaign_EndlessRankUser(m: any): void {
  let v;
  if ((v = m.ranking) || assigned(v, m, 'ranking')) uint32(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.highPass) || assigned(v, m, 'highPass')) int32(24, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) int32(32, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(40, v);
  if ((v = m.armyName) || assigned(v, m, 'armyName')) text(50, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(58, v);
}

function ProtoCampaign_ExpeditionSweepReward(m: any): void {
  let v;
  if ((v = m.passId) || assigned(v, m, 'passId')) uint32(8, v);
  if ((v = m.dropStr) || assigned(v, m, 'dropStr')) text(18, v);
}

/**
 * Same wire layout as ProtoCampaign_ExpeditionSweepReward, an unsigned number and a string, but
 * read from other property names. An object built for one would be seen as empty by the other.
 */
function ProtoCampaign_FbWest(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.str) || assigned(v, m, 'str')) text(18, v);
}

/**
 * A rank entry in which playerUid is field 5 instead of the first field. The strings are
 * independent of each other, so a player without an army name simply produces no field 6.
 */
function ProtoCampaign_FbWestRankUser(m: any): void {
  let v;
  if ((v = m.ranking) || assigned(v, m, 'ranking')) uint32(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.hstar) || assigned(v, m, 'hstar')) int32(24, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) int32(32, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(40, v);
  if ((v = m.armyName) || assigned(v, m, 'armyName')) text(50, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(58, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(66, v);
}

/**
 * Called twice by ProtoCampaign_CampaignHeroAndArmyInfo, once for the hero and once for the army,
 * so the same object shape has to serve both. Single values are mixed with three maps, and
 * properties that are not set cost nothing.
 */
function ProtoCampaign_HeroBattleInfo(m: any): void {
  let v;
  if ((v = m.heroUid) || assigned(v, m, 'heroUid')) int64(8, v);
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(16, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(32, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(40, v);
  if ((v = m.talent) || assigned(v, m, 'talent')) uint32(48, v);
  // The entry's own tags, 8 and 16, look like those of defId and its neighbours but sit inside the
  // entry's length, so they do not collide with fields of the hero. The key arrives as a string,
  // because Object.keys() returns property names.
  if (v = m.skill) for (const key of Object.keys(v)) { const start = begin(58); uint32(8, key); uint32(16, v[key]); finish(start); }
  if (v = m.props) for (const key of Object.keys(v)) { const start = begin(66); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.avgSkLv) || assigned(v, m, 'avgSkLv')) uint32(72, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(80, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(90, v);
  if ((v = m.isChief) || assigned(v, m, 'isChief')) uint32(96, v);
  if ((v = m.qua) || assigned(v, m, 'qua')) uint32(104, v);
  // Same entry form as props, a string key with an int64 value, under field 14 instead of 8. The
  // two maps stay separate on the wire even when they have keys in common.
  if (v = m.battleBaseProps) for (const key of Object.keys(v)) { const start = begin(114); text(10, key); int64(16, v[key]); finish(start); }
}

/**
 * Describes one opponent with a list of defenders. Each defender goes through
 * ProtoCampaign_DefenseHero, which carries the doubles for remaining points; this level holds only
 * whole numbers, a name and the list.
 */
function ProtoCampaign_HeroExpeditionIn(m: any): void {
  let v;
  if ((v = m.level) || assigned(v, m, 'level')) uint32(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if (v = m.defense) for (const one of v) { const start = begin(26); ProtoCampaign_DefenseHero(one); finish(start); }
  if ((v = m.status) || assigned(v, m, 'status')) uint32(32, v);
  if ((v = m.passId) || assigned(v, m, 'passId')) uint32(40, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(48, v);
}

/**
 * Shared by ProtoCampaign_ArenaRankUser, ProtoCampaign_PeakWarReport, ProtoCampaign_RefreshUser
 * and ProtoCampaign_TowerForeverObj, so a changed field reaches all four. Similarly named messages
 * in other namespaces have other layouts: field 1 is the id here and the uid in
 * ProtoTactical_HeroInfo.
 */
function ProtoCampaign_HeroInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.level) || assigned(v, m, 'level')) uint32(16, v);
  if ((v = m.soldierId) || assigned(v, m, 'soldierId')) uint32(24, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(32, v);
  if ((v = m.index) || assigned(v, m, 'index')) uint32(40, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) int64(48, v);
  if ((v = m.heroQuality) || assigned(v, m, 'heroQuality')) uint32(56, v);
}

function ProtoCampaign_HeroOneTrials(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(16, v);
}

/**
 * Records a fight from both sides. The attacker and defender fields come in pairs with
 * neighbouring numbers, and every pair uses the same helper, so a mix-up between the sides would
 * still decode without an error.
 */
function ProtoCampaign_PeakWarReport(m: any): void {
  let v;
  if ((v = m.attackName) || assigned(v, m, 'attackName')) text(10, v);
  if ((v = m.defenseName) || assigned(v, m, 'defenseName')) text(18, v);
  // A lost fight is result = false, which is falsy and goes through assigned(). If the field is
  // left out, a protobuf reader reports its default, which for a boolean is also false unless the
  // schema says otherwise.
  if ((v = m.result) || assigned(v, m, 'result')) bool(24, v);
  if ((v = m.reportId) || assigned(v, m, 'reportId')) uint32(32, v);
  // The attacking heroes are field 6 and the defending ones on the next line are field 7. Both
  // lists use the same element writer and may differ in length.
  if (v = m.attackHeroInfo) for (const one of v) { const start = begin(42); ProtoCampaign_HeroInfo(one); finish(start); }
  if (v = m.defenseHeroInfo) for (const one of v) { const start = begin(50); ProtoCampaign_HeroInfo(one); finish(start); }
  if ((v = m.attackPower) || assigned(v, m, 'attackPower')) int64(56, v);
  if ((v = m.defensePower) || assigned(v, m, 'defensePower')) int64(64, v);
  if ((v = m.battTime) || assigned(v, m, 'battTime')) int64(72, v);
  if ((v = m.attackRanking) || assigned(v, m, 'attackRanking')) int64(80, v);
  if ((v = m.defenseRanking) || assigned(v, m, 'defenseRanking')) int64(88, v);
  if ((v = m.attackPlayerUid) || assigned(v, m, 'attackPlayerUid')) int64(96, v);
  if ((v = m.defensePlayerUid) || assigned(v, m, 'defensePlayerUid')) int64(104, v);
}

/**
 * Single-field envelope around the reports. Three levels can be open together here: the report, a
 * hero list element inside it, and that hero's own fields.
 */
function ProtoCampaign_PeakWarReportList(m: any): void {
  let v;
  if (v = m.peakWarReports) for (const one of v) { const start = begin(10); ProtoCampaign_PeakWarReport(one); finish(start); }
}

/**
 * A player as an opponent choice. factionId uses int32() here, while isMaster is a real boolean
 * and first is a uint32, so the flag-like properties do not all take the same kind of value.
 */
function ProtoCampaign_RefreshUser(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.ranking) || assigned(v, m, 'ranking')) uint32(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  if ((v = m.level) || assigned(v, m, 'level')) uint32(32, v);
  if ((v = m.army) || assigned(v, m, 'army')) text(42, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(48, v);
  if ((v = m.first) || assigned(v, m, 'first')) uint32(56, v);
  if (v = m.heroInfo) for (const one of v) { const start = begin(66); ProtoCampaign_HeroInfo(one); finish(start); }
  if ((v = m.star) || assigned(v, m, 'star')) uint32(72, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(80, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(90, v);
  if ((v = m.isMaster) || assigned(v, m, 'isMaster')) bool(96, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) int32(104, v);
}

/**
 * Fields 1 to 8 match ProtoCampaign_ArenaRankUser in name, type and number; the tower data starts
 * after them. index is int64 in this message though it is uint32 in the hero entries nested inside
 * it.
 */
function ProtoCampaign_TowerForeverObj(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.ranking) || assigned(v, m, 'ranking')) uint32(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(32, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(40, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(50, v);
  if (v = m.heroInfo) for (const one of v) { const start = begin(58); ProtoCampaign_HeroInfo(one); finish(start); }
  if ((v = m.level) || assigned(v, m, 'level')) uint32(64, v);
  // Jumps from field 8 to field 10 (tag 80 = 10 * 8 + 0); field 9 is not written. The later
  // numbers have to stay as they are, because a protobuf reader finds a field by its number and
  // not by its position.
  if ((v = m.first) || assigned(v, m, 'first')) uint32(80, v);
  if ((v = m.layer) || assigned(v, m, 'layer')) uint32(88, v);
  if ((v = m.position) || assigned(v, m, 'position')) uint32(96, v);
  if ((v = m.lastTime) || assigned(v, m, 'lastTime')) int64(104, v);
  if ((v = m.index) || assigned(v, m, 'index')) int64(112, v);
  if ((v = m.heroStr) || assigned(v, m, 'heroStr')) text(122, v);
  if ((v = m.brief) || assigned(v, m, 'brief')) text(130, v);
  if ((v = m.beforeLayer) || assigned(v, m, 'beforeLayer')) uint32(136, v);
}

/**
 * The first eight fields equal those of ProtoCampaign_ArenaWarReport. After that they part:
 * battleType is field 9 in the arena report but field 13 here, where field 9 carries icon instead.
 */
function ProtoCampaign_TowerWarReport(m: any): void {
  let v;
  if ((v = m.reUid) || assigned(v, m, 'reUid')) uint32(8, v);
  if ((v = m.oppositeName) || assigned(v, m, 'oppositeName')) text(18, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.challengeValid) || assigned(v, m, 'challengeValid')) text(34, v);
  if ((v = m.winValid) || assigned(v, m, 'winValid')) text(42, v);
  if ((v = m.rankChange) || assigned(v, m, 'rankChange')) int32(48, v);
  if ((v = m.battTime) || assigned(v, m, 'battTime')) int64(56, v);
  if ((v = m.reportId) || assigned(v, m, 'reportId')) uint32(64, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(72, v);
  if ((v = m.layer) || assigned(v, m, 'layer')) uint32(80, v);
  if ((v = m.index) || assigned(v, m, 'index')) int64(88, v);
  if ((v = m.brief) || assigned(v, m, 'brief')) text(98, v);
  if ((v = m.battleType) || assigned(v, m, 'battleType')) uint32(104, v);
}

/**
 * Field 6 is not written: lastContactTime is field 5 and channelId is field 7 (tag 56). icon is a
 * number in this message, while ProtoChat_ChatMessage sends its icon as a string.
 */
function ProtoChat_ChatContact(m: any): void {
  let v;
  if ((v = m.receiverUid) || assigned(v, m, 'receiverUid')) int64(8, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(16, v);
  if ((v = m.vipLv) || assigned(v, m, 'vipLv')) uint32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.lastContactTime) || assigned(v, m, 'lastContactTime')) int64(40, v);
  if ((v = m.channelId) || assigned(v, m, 'channelId')) uint32(56, v);
}

/**
 * A chat line together with what is needed to show its sender, so the faction and player details
 * are repeated in every message. All fields are optional, and a message without faction data
 * simply omits them.
 */
function ProtoChat_ChatMessage(m: any): void {
  let v;
  if ((v = m.channelId) || assigned(v, m, 'channelId')) uint32(8, v);
  if ((v = m.messageId) || assigned(v, m, 'messageId')) int64(16, v);
  if ((v = m.timestamp) || assigned(v, m, 'timestamp')) int64(24, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(34, v);
  if ((v = m.vipLv) || assigned(v, m, 'vipLv')) int32(40, v);
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(50, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(56, v);
  if ((v = m.factionJob) || assigned(v, m, 'factionJob')) uint32(64, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(74, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(80, v);
  // m.text is a property of the message and text() is the imported helper. They do not clash,
  // because the property is only reached through m and no local variable named text is declared.
  if ((v = m.text) || assigned(v, m, 'text')) text(90, v);
  if ((v = m.lineId) || assigned(v, m, 'lineId')) uint32(96, v);
  if ((v = m.lineType) || assigned(v, m, 'lineType')) uint32(104, v);
  if ((v = m.lineValue) || assigned(v, m, 'lineValue')) text(114, v);
  // Tag 128 is field 16, the first two-byte tag of this message; field 15 is not written.
  // receiverUid may arrive as a string or an object form of a 64-bit number, and such a value is
  // truthy even when it stands for zero, so it would be written without asking assigned().
  if ((v = m.receiverUid) || assigned(v, m, 'receiverUid')) int64(128, v);
  if ((v = m.factionIconId) || assigned(v, m, 'factionIconId')) uint32(136, v);
  if ((v = m.factionIconName) || assigned(v, m, 'factionIconName')) text(146, v);
  // Every parameter is sent as its own field 19, in array order. An empty string in the middle is
  // kept, so a text that refers to its parameters by position still lines up.
  if (v = m.params) for (const one of v) text(154, one);
  if ((v = m.channelType) || assigned(v, m, 'channelType')) uint32(160, v);
  if ((v = m.factionIconStr) || assigned(v, m, 'factionIconStr')) text(170, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(178, v);
}

/**
 * noticeParam is one string and textParams is a list, in fields 2 and 3. Both may be present
 * together; neither is derived from the other here.
 */
function ProtoChat_ChatPushNotice(m: any): void {
  let v;
  if ((v = m.noticeId) || assigned(v, m, 'noticeId')) uint32(8, v);
  if ((v = m.noticeParam) || assigned(v, m, 'noticeParam')) text(18, v);
  if (v = m.textParams) for (const one of v) text(26, one);
  if ((v = m.noticeTime) || assigned(v, m, 'noticeTime')) int64(32, v);
}

function ProtoCityPos_CityPosInfo(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  if ((v = m.grace) || assigned(v, m, 'grace')) uint32(16, v);
  // units is an array in this message. ProtoCityWar_AutoChangeCity has a property of the same name
  // that is a keyed object, which would fail in this loop because a plain object is not iterable.
  if (v = m.units) for (const one of v) { const start = begin(26); ProtoCityPos_CityPosUnit(one); finish(start); }
}

/**
 * The hero, buff and icon details are strings, sent exactly as given. Counters and times are
 * separate numeric fields, with ownTime and changeTime as 64-bit values and factionId limited to
 * uint32.
 */
function ProtoCityPos_CityPosUnit(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(16, v);
  if ((v = m.ownTime) || assigned(v, m, 'ownTime')) int64(24, v);
  if ((v = m.changeTime) || assigned(v, m, 'changeTime')) int64(32, v);
  if ((v = m.heroHpStr) || assigned(v, m, 'heroHpStr')) text(42, v);
  if ((v = m.initHeroStr) || assigned(v, m, 'initHeroStr')) text(50, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(58, v);
  if ((v = m.buffStr) || assigned(v, m, 'buffStr')) text(66, v);
  if ((v = m.iconStr) || assigned(v, m, 'iconStr')) text(74, v);
  if ((v = m.fake) || assigned(v, m, 'fake')) uint32(80, v);
  if ((v = m.pl) || assigned(v, m, 'pl')) uint32(88, v);
  if ((v = m.rate) || assigned(v, m, 'rate')) uint32(96, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(104, v);
}

function ProtoCityWar_AutoChangeCity(m: any): void {
  let v;
  // The keys are 64-bit numbers held as property names. Since Object.keys() hands them over as
  // strings, the digits have not been rounded by conversion to a JavaScript number, which is exact
  // only up to 9007199254740991. Converting the key with Number() before this call would lose
  // that.
  if (v = m.units) for (const key of Object.keys(v)) { const start = begin(10); int64(8, key); { const start = begin(18); ProtoCityWar_AutoChangeUnit(v[key]); finish(start); } finish(start); }
}

/**
 * Two string lists under fields 1 and 2. When both are empty the writer adds nothing, and the
 * parent still emits the key with a value of length 0.
 */
function ProtoCityWar_AutoChangeUnit(m: any): void {
  let v;
  if (v = m.addIds) for (const one of v) text(10, one);
  if (v = m.delIds) for (const one of v) text(18, one);
}

/**
 * heroStr is a single string and not a list of heroes. isDead is a boolean at field 5, so an
 * explicit false depends on assigned(), like any other falsy value.
 */
function ProtoCityWar_CityPlayerDispatchGroup(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  if ((v = m.warType) || assigned(v, m, 'warType')) uint32(16, v);
  if ((v = m.heroStr) || assigned(v, m, 'heroStr')) text(26, v);
  if ((v = m.groupUid) || assigned(v, m, 'groupUid')) uint32(32, v);
  if ((v = m.isDead) || assigned(v, m, 'isDead')) bool(40, v);
}

/**
 * Four maps around one string. The key type is not the same throughout: uint32 for pubUseInfo,
 * int64 for selfUseInfo and selfName, and string for strMap. The key tag follows from it, 8 for
 * numbers and 10 for strings.
 */
function ProtoCityWar_CityTech(m: any): void {
  let v;
  if (v = m.pubUseInfo) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); uint32(16, v[key]); finish(start); }
  // A numeric key with a string value gives entry tags 8 and 18. selfName on the next line has the
  // same entry form and differs only in its outer tag, 26 instead of 18.
  if (v = m.selfUseInfo) for (const key of Object.keys(v)) { const start = begin(18); int64(8, key); text(18, v[key]); finish(start); }
  if (v = m.selfName) for (const key of Object.keys(v)) { const start = begin(26); int64(8, key); text(18, v[key]); finish(start); }
  if ((v = m.prop) || assigned(v, m, 'prop')) text(34, v);
  if (v = m.strMap) for (const key of Object.keys(v)) { const start = begin(42); text(10, key); text(18, v[key]); finish(start); }
}

function ProtoCityWar_CityWarAct(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.joinRound) || assigned(v, m, 'joinRound')) uint32(24, v);
  if ((v = m.totalGold) || assigned(v, m, 'totalGold')) uint32(32, v);
}

/**
 * lastTime is uint32 here but int64 in ProtoCampaign_TowerForeverObj. The icon is a string in this
 * message, so a numeric icon taken from another one does not match the helper.
 */
function ProtoCityWar_CityWarAtkNpcInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(26, v);
  if ((v = m.killNum) || assigned(v, m, 'killNum')) uint32(32, v);
  if ((v = m.lastTime) || assigned(v, m, 'lastTime')) uint32(40, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(50, v);
}

/**
 * The smallest field number written is 3 (tag 26 = 3 * 8 + 2); fields 1 and 2 do not occur.
 * reportId is a string here, while the campaign reports send theirs as uint32.
 */
function ProtoClash_ClashOneReport(m: any): void {
  let v;
  if ((v = m.reportId) || assigned(v, m, 'reportId')) text(26, v);
  if ((v = m.winValid) || assigned(v, m, 'winValid')) uint32(32, v);
  if ((v = m.battleIndex) || assigned(v, m, 'battleIndex')) uint32(40, v);
  if (v = m.atkHeroInfo) for (const one of v) { const start = begin(50); ProtoClash_EmbattleHeroInfo(one); finish(start); }
  if (v = m.defHeroInfo) for (const one of v) { const start = begin(58); ProtoClash_EmbattleHeroInfo(one); finish(start); }
}

/**
 * Collects the single fights of one clash. integral uses int32(), so it can be negative. isAtk is
 * a uint32 and not a boolean, and name and battleTime describe the clash as a whole rather than
 * one fight.
 */
function ProtoClash_ClashReport(m: any): void {
  let v;
  if (v = m.reports) for (const one of v) { const start = begin(10); ProtoClash_ClashOneReport(one); finish(start); }
  if ((v = m.battleTime) || assigned(v, m, 'battleTime')) int64(16, v);
  if ((v = m.integral) || assigned(v, m, 'integral')) int32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.isAtk) || assigned(v, m, 'isAtk')) uint32(40, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(48, v);
}

/**
 * Line-up entry shared by ProtoClash_ClashOneReport, for both sides, and by
 * ProtoClash_EmbattleInfo. All four values are uint32 and each costs one tag byte plus the varint,
 * so 300, for example, takes ac 02 after its tag.
 */
function ProtoClash_EmbattleHeroInfo(m: any): void {
  let v;
  if ((v = m.heroId) || assigned(v, m, 'heroId')) uint32(8, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(16, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(24, v);
  if ((v = m.heroQuality) || assigned(v, m, 'heroQuality')) uint32(32, v);
}

/**
 * The total power is its own field and is not computed from the heroes listed. If the two
 * disagree, both are sent as given.
 */
function ProtoClash_EmbattleInfo(m: any): void {
  let v;
  if (v = m.info) for (const one of v) { const start = begin(10); ProtoClash_EmbattleHeroInfo(one); finish(start); }
  if ((v = m.power) || assigned(v, m, 'power')) int64(16, v);
}

function ProtoClash_RankInfo(m: any): void {
  let v;
  if ((v = m.icon) || assigned(v, m, 'icon')) text(10, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.brief) || assigned(v, m, 'brief')) text(26, v);
  if ((v = m.score) || assigned(v, m, 'score')) uint32(32, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(40, v);
}

/**
 * This message has no fields, so the writer appends nothing and does not look at m. It is still
 * registered under its name at the end of the module, so a lookup finds a function. Embedded in a
 * parent it would give a length of 0.
 */
function ProtoCrossFactionKing_CrossKwSeasonGameLog(m: any): void {
  let v;
}

/**
 * ProtoFactionKing_FactionGroupInfo has the same fields 1 to 9. This one adds areaId as field 10,
 * so the two writers are kept apart even though most lines agree.
 */
function ProtoCrossFactionKing_FactionGroupInfo(m: any): void {
  let v;
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(8, v);
  if ((v = m.baseRank) || assigned(v, m, 'baseRank')) uint32(16, v);
  if ((v = m.basePower) || assigned(v, m, 'basePower')) int64(24, v);
  if ((v = m.groupId) || assigned(v, m, 'groupId')) uint32(32, v);
  // stage to areaId are plain uint32 values with consecutive numbers, 5 to 10. A rank or score of
  // 0 is falsy and reaches the wire only if assigned() accepts it.
  if ((v = m.stage) || assigned(v, m, 'stage')) uint32(40, v);
  if ((v = m.score) || assigned(v, m, 'score')) uint32(48, v);
  if ((v = m.lastRank) || assigned(v, m, 'lastRank')) uint32(56, v);
  if ((v = m.baseCity) || assigned(v, m, 'baseCity')) uint32(64, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(72, v);
  if ((v = m.areaId) || assigned(v, m, 'areaId')) uint32(80, v);
}

function ProtoCrossFactionKing_FactionKingWarList(m: any): void {
  let v;
  if (v = m.groupInfo) for (const one of v) { const start = begin(10); ProtoCrossFactionKing_FactionGroupInfo(one); finish(start); }
}

/**
 * One row number together with the packed list of columns for that row. Sending the row once and
 * the columns packed avoids repeating a tag and a row number for each cell.
 */
function ProtoCrossFactionKing_FogInfo(m: any): void {
  let v;
  if ((v = m.y) || assigned(v, m, 'y')) uint32(8, v);
  // Example for [4, 5, 6]: tag 18, length 3, then 04 05 06, five bytes in all. A row with no
  // columns leaves this field out, while the row number above may still be sent.
  if ((v = m.x)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
}

function ProtoCrossFactionKing_MarchInfo(m: any): void {
  let v;
  if ((v = m.name) || assigned(v, m, 'name')) text(10, v);
  if ((v = m.heroUidStr) || assigned(v, m, 'heroUidStr')) text(18, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) uint32(24, v);
  if ((v = m.marchRouteViewStr) || assigned(v, m, 'marchRouteViewStr')) text(34, v);
}

/**
 * Scores are kept per source in separate fields; no total is calculated here. factionUid is int32
 * but groupId and the scores are uint32, and scoreTime is the only 64-bit value besides playerUid.
 */
function ProtoCrossFactionKing_PlayerScoreInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.groupId) || assigned(v, m, 'groupId')) uint32(24, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(32, v);
  if ((v = m.ownScore) || assigned(v, m, 'ownScore')) uint32(40, v);
  if ((v = m.holyGrailScore) || assigned(v, m, 'holyGrailScore')) uint32(48, v);
  if ((v = m.battleScore) || assigned(v, m, 'battleScore')) uint32(56, v);
  if ((v = m.collectScore) || assigned(v, m, 'collectScore')) uint32(64, v);
  if ((v = m.hunterScore) || assigned(v, m, 'hunterScore')) uint32(72, v);
  if ((v = m.boxNum) || assigned(v, m, 'boxNum')) uint32(80, v);
  if ((v = m.awardId) || assigned(v, m, 'awardId')) uint32(88, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(96, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(104, v);
  if ((v = m.scoreTime) || assigned(v, m, 'scoreTime')) int64(112, v);
}

/**
 * factionUid is uint32 in this message and int32 in the group and score messages of the same
 * namespace. A negative value would therefore be in range there but not here.
 */
function ProtoCrossFactionKing_PointOfDepartureInfo(m: any): void {
  let v;
  if ((v = m.areaId) || assigned(v, m, 'areaId')) uint32(8, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(16, v);
  if ((v = m.fogStatus) || assigned(v, m, 'fogStatus')) uint32(24, v);
}

/**
 * A protobuf map cannot have a list as its value. The score list is therefore wrapped in this
 * message, which ProtoCrossFactionKing_ScoreRound then uses as the value for each key.
 */
function ProtoCrossFactionKing_ScoreGroup(m: any): void {
  let v;
  if (v = m.scoreData) for (const one of v) { const start = begin(10); ProtoCrossFactionKing_PlayerScoreInfo(one); finish(start); }
}

function ProtoCrossFactionKing_ScoreRound(m: any): void {
  let v;
  // Entry, then group, then each player's score: three lengths are nested for every score.
  // finish() has to run from the inside out, since the length of an outer field includes
  // everything the inner ones wrote.
  if (v = m.groupData) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); { const start = begin(18); ProtoCrossFactionKing_ScoreGroup(v[key]); finish(start); } finish(start); }
}

/**
 * Rank row for cross-server lists with its own layout. It carries the player's name, a numeric
 * value and the server in seven fields, and its icon is a string, unlike the numeric icon in
 * ProtoActivity_TemplateRank.
 */
function ProtoCrossRank_TemplateRank(m: any): void {
  let v;
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(26, v);
  if ((v = m.ch) || assigned(v, m, 'ch')) uint32(32, v);
  if ((v = m.value) || assigned(v, m, 'value')) int64(40, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(50, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(56, v);
}

function ProtoDianFeng_DianFengInfo(m: any): void {
  let v;
  if ((v = m.heroDefId) || assigned(v, m, 'heroDefId')) uint32(8, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(16, v);
  if ((v = m.checkPoint) || assigned(v, m, 'checkPoint')) uint32(24, v);
  // Keys are written as int64 and values as strings. Very long numeric keys are not treated as
  // integer keys by JavaScript, so they keep insertion order, while small ones come first in
  // ascending order. A protobuf reader must not rely on either order.
  if (v = m.data) for (const key of Object.keys(v)) { const start = begin(34); int64(8, key); text(18, v[key]); finish(start); }
}

/**
 * photo is a string here, whereas ProtoFactionBoss_InjuryRankInfo sends its photo as uint32. The
 * rank is taken as supplied and is not derived from starNum.
 */
function ProtoDianFeng_DianFengRankData(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.starNum) || assigned(v, m, 'starNum')) uint32(24, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(32, v);
  if ((v = m.photo) || assigned(v, m, 'photo')) text(42, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(48, v);
}

/**
 * A log line made of a languageId and a content string, sent side by side. Nothing is translated
 * or filled in at this point; both are passed on unchanged.
 */
function ProtoEscort_EscortEventLog(m: any): void {
  let v;
  if ((v = m.languageId) || assigned(v, m, 'languageId')) uint32(8, v);
  if ((v = m.battleResult) || assigned(v, m, 'battleResult')) uint32(16, v);
  if ((v = m.content) || assigned(v, m, 'content')) text(26, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) int64(32, v);
}

/**
 * factionUid is int64 in this message, though most faction identifiers in this module are 32-bit.
 * The heroes travel as one string in field 7.
 */
function ProtoEscort_EscortMarchInfo(m: any): void {
  let v;
  if ((v = m.escortUid) || assigned(v, m, 'escortUid')) int64(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int64(32, v);
  if ((v = m.escortQuality) || assigned(v, m, 'escortQuality')) uint32(40, v);
  if ((v = m.kidnapEscortNum) || assigned(v, m, 'kidnapEscortNum')) uint32(48, v);
  if ((v = m.ownHeroIdsStr) || assigned(v, m, 'ownHeroIdsStr')) text(58, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(64, v);
  if ((v = m.estimateTime) || assigned(v, m, 'estimateTime')) int64(72, v);
  // Tag 81 is 10 * 8 + 1, a fixed 64-bit double, so a fractional rate such as 0.25 is kept
  // exactly. Sent through an integer helper, the fraction would not fit the field. timeRewardRate
  // at the end uses the same form under field 14.
  if ((v = m.rewardRate) || assigned(v, m, 'rewardRate')) double(81, v);
  if ((v = m.rewardTime) || assigned(v, m, 'rewardTime')) int64(88, v);
  if ((v = m.rewardStr) || assigned(v, m, 'rewardStr')) text(98, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) int64(104, v);
  if ((v = m.timeRewardRate) || assigned(v, m, 'timeRewardRate')) double(113, v);
}

/**
 * A hero and its army flattened into a single message. The hero's values are fields 1 to 4 and
 * field 8, the army's are 5 to 7, so heroQuality does not stand next to the other hero fields.
 */
function ProtoFaction_ArmyHeroInfo(m: any): void {
  let v;
  if ((v = m.heroDefId) || assigned(v, m, 'heroDefId')) uint32(8, v);
  if ((v = m.heroLv) || assigned(v, m, 'heroLv')) uint32(16, v);
  if ((v = m.heroStar) || assigned(v, m, 'heroStar')) uint32(24, v);
  if ((v = m.heroRank) || assigned(v, m, 'heroRank')) uint32(32, v);
  if ((v = m.armyDefId) || assigned(v, m, 'armyDefId')) uint32(40, v);
  if ((v = m.armyLv) || assigned(v, m, 'armyLv')) uint32(48, v);
  if ((v = m.armyStar) || assigned(v, m, 'armyStar')) uint32(56, v);
  if ((v = m.heroQuality) || assigned(v, m, 'heroQuality')) uint32(64, v);
}

/**
 * armyUid is uint32 here, but in ProtoHero_HeroInfo and ProtoGroups_GroupsHeroInfo the property
 * with this name is int64. The heroes of the army follow as one nested message per element of
 * infos.
 */
function ProtoFaction_BarracksArmyInfo(m: any): void {
  let v;
  if ((v = m.armyUid) || assigned(v, m, 'armyUid')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.playerPhoto) || assigned(v, m, 'playerPhoto')) uint32(24, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(34, v);
  if ((v = m.playerLv) || assigned(v, m, 'playerLv')) uint32(40, v);
  if ((v = m.maxPower) || assigned(v, m, 'maxPower')) int64(48, v);
  if (v = m.infos) for (const one of v) { const start = begin(58); ProtoFaction_ArmyHeroInfo(one); finish(start); }
  if ((v = m.groupUid) || assigned(v, m, 'groupUid')) uint32(64, v);
  if ((v = m.titleStr) || assigned(v, m, 'titleStr')) text(74, v);
}

/**
 * State of one city. The number range has a gap: factionId is field 7 (tag 56) and fire is field
 * 11 (tag 88), with nothing written for 8 to 10. Tags from 128 on, starting with atkNpcId at field
 * 16, take two bytes each.
 */
function ProtoFaction_CityInfo(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  if ((v = m.cityStatus) || assigned(v, m, 'cityStatus')) uint32(16, v);
  if ((v = m.endTime) || assigned(v, m, 'endTime')) uint32(24, v);
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(32, v);
  if ((v = m.itemNum) || assigned(v, m, 'itemNum')) uint32(40, v);
  if ((v = m.itemNextDrawTime) || assigned(v, m, 'itemNextDrawTime')) uint32(48, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) int32(56, v);
  if ((v = m.fire) || assigned(v, m, 'fire')) uint32(88, v);
  if ((v = m.warType) || assigned(v, m, 'warType')) uint32(96, v);
  if ((v = m.atkRemain) || assigned(v, m, 'atkRemain')) uint32(104, v);
  if ((v = m.atkName) || assigned(v, m, 'atkName')) text(114, v);
  // atkIcon uses int32() between fields that are unsigned, so negative values are within its
  // range. Each negative value costs ten bytes after the tag.
  if ((v = m.atkIcon) || assigned(v, m, 'atkIcon')) int32(120, v);
  if ((v = m.atkNpcId) || assigned(v, m, 'atkNpcId')) uint32(128, v);
  if ((v = m.armyNum) || assigned(v, m, 'armyNum')) uint32(136, v);
  if ((v = m.myType) || assigned(v, m, 'myType')) uint32(144, v);
  if ((v = m.defNum) || assigned(v, m, 'defNum')) uint32(152, v);
  if ((v = m.cityLevel) || assigned(v, m, 'cityLevel')) uint32(160, v);
  // cityReset is optional as a whole. If it is unset nothing is sent; if it is an object with no
  // values set, the field is still present with length 0, and a reader can tell these two cases
  // apart.
  if ((v = m.cityReset) || assigned(v, m, 'cityReset')) { const start = begin(170); ProtoFaction_CityReset(v); finish(start); }
  if ((v = m.giveUpTime) || assigned(v, m, 'giveUpTime')) uint32(176, v);
  if ((v = m.resourceNums) || assigned(v, m, 'resourceNums')) text(186, v);
  // Values are uint32 here. The attribute maps in ProtoPropertyS_PropertySBuild and
  // ProtoPropertyS_PropertySTech use int64 for theirs, so the range differs although the entry
  // tags, 10 and 16, are identical.
  if (v = m.propertySMap) for (const key of Object.keys(v)) { const start = begin(194); text(10, key); uint32(16, v[key]); finish(start); }
  if ((v = m.crusadeTimeStr) || assigned(v, m, 'crusadeTimeStr')) text(202, v);
  if ((v = m.autoPlayerStr) || assigned(v, m, 'autoPlayerStr')) text(210, v);
}

function ProtoFaction_CityReset(m: any): void {
  let v;
  if ((v = m.killPlayerUid) || assigned(v, m, 'killPlayerUid')) int64(8, v);
  if ((v = m.killFactionUid) || assigned(v, m, 'killFactionUid')) uint32(16, v);
  // 64-bit player ids are packed into one field. Each id is still a varint of variable length, so
  // a reader finds the boundaries from the bytes themselves, and the count is known only after
  // decoding.
  if ((v = m.rewardUids)?.length) { const start = begin(26); for (const one of v) int64(0, one); finish(start); }
  if ((v = m.killName) || assigned(v, m, 'killName')) text(34, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(42, v);
  if ((v = m.lastFactionUid) || assigned(v, m, 'lastFactionUid')) uint32(48, v);
}

function ProtoFaction_DailyMission(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  if ((v = m.reward) || assigned(v, m, 'reward')) text(18, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(24, v);
}

/**
 * Details of a player applying to a faction. The head picture is called playerHeadId and is
 * numeric; other faction messages use playerPhoto for a numeric value, so the property name has to
 * match this writer exactly.
 */
function ProtoFaction_FactionApplyMessage(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerHeadId) || assigned(v, m, 'playerHeadId')) uint32(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.playerLv) || assigned(v, m, 'playerLv')) uint32(32, v);
  if ((v = m.playerMaxPower) || assigned(v, m, 'playerMaxPower')) int64(40, v);
  if ((v = m.titleStr) || assigned(v, m, 'titleStr')) text(50, v);
}

/**
 * Carries the rank as an explicit field. The order in which rows are sent therefore does not have
 * to express the ranking, although a rank of 0 depends on assigned().
 */
function ProtoFaction_FactionCityWarRankInfo(m: any): void {
  let v;
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(34, v);
  if ((v = m.killNum) || assigned(v, m, 'killNum')) uint32(40, v);
}

/**
 * buildId and techId are separate optional fields, and nothing here enforces that only one of them
 * is set. If both are present, both are sent.
 */
function ProtoFaction_FactionHelpInfo(m: any): void {
  let v;
  if ((v = m.helpId) || assigned(v, m, 'helpId')) uint32(8, v);
  if ((v = m.playerPhoto) || assigned(v, m, 'playerPhoto')) uint32(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.buildId) || assigned(v, m, 'buildId')) uint32(32, v);
  if ((v = m.techId) || assigned(v, m, 'techId')) uint32(40, v);
  if ((v = m.buildLv) || assigned(v, m, 'buildLv')) uint32(48, v);
  if ((v = m.reduceTime) || assigned(v, m, 'reduceTime')) uint32(56, v);
  if ((v = m.titleStr) || assigned(v, m, 'titleStr')) text(66, v);
}

/**
 * applyOrNot and approve are uint32 values rather than booleans. The emblem is spread over three
 * fields: a number (iconId), a short text (iconTitle) and a string (iconStr).
 */
function ProtoFaction_FactionListInfo(m: any): void {
  let v;
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(8, v);
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(18, v);
  if ((v = m.factionLv) || assigned(v, m, 'factionLv')) uint32(24, v);
  if ((v = m.leaderName) || assigned(v, m, 'leaderName')) text(34, v);
  if ((v = m.factionNum) || assigned(v, m, 'factionNum')) uint32(40, v);
  if ((v = m.applyOrNot) || assigned(v, m, 'applyOrNot')) uint32(48, v);
  if ((v = m.limitLv) || assigned(v, m, 'limitLv')) uint32(56, v);
  if ((v = m.limitPower) || assigned(v, m, 'limitPower')) int64(64, v);
  if ((v = m.iconId) || assigned(v, m, 'iconId')) uint32(72, v);
  if ((v = m.iconTitle) || assigned(v, m, 'iconTitle')) text(82, v);
  if ((v = m.approve) || assigned(v, m, 'approve')) uint32(88, v);
  if ((v = m.iconStr) || assigned(v, m, 'iconStr')) text(98, v);
  if ((v = m.factionFame) || assigned(v, m, 'factionFame')) uint32(104, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(114, v);
}

/**
 * Sixteen fields numbered 1 to 16 without a gap. Only the last one, kxBlue with tag 130, needs a
 * two-byte tag; the others fit in one byte. lastOperationTime is uint32, unlike lastOperTime in
 * ProtoMinister_MinisterInfo, which is int64.
 */
function ProtoFaction_FactionMemberMessage(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.playerPhoto) || assigned(v, m, 'playerPhoto')) uint32(24, v);
  if ((v = m.playerJob) || assigned(v, m, 'playerJob')) uint32(32, v);
  if ((v = m.playerLv) || assigned(v, m, 'playerLv')) uint32(40, v);
  if ((v = m.playerMaxPower) || assigned(v, m, 'playerMaxPower')) int64(48, v);
  if ((v = m.playerContribution) || assigned(v, m, 'playerContribution')) uint32(56, v);
  if ((v = m.lastOperationTime) || assigned(v, m, 'lastOperationTime')) uint32(64, v);
  if ((v = m.loginStatus) || assigned(v, m, 'loginStatus')) uint32(72, v);
  if ((v = m.maxCityId) || assigned(v, m, 'maxCityId')) uint32(80, v);
  if ((v = m.titleStr) || assigned(v, m, 'titleStr')) text(90, v);
  if ((v = m.playerJobType) || assigned(v, m, 'playerJobType')) uint32(96, v);
  if ((v = m.playerJobSite) || assigned(v, m, 'playerJobSite')) uint32(104, v);
  if ((v = m.lastWeek) || assigned(v, m, 'lastWeek')) uint32(112, v);
  if ((v = m.thisWeek) || assigned(v, m, 'thisWeek')) uint32(120, v);
  if ((v = m.kxBlue) || assigned(v, m, 'kxBlue')) text(130, v);
}

/**
 * Field 7 is not written: king is field 6 (tag 48) and factionLeaderUid is field 8 (tag 64). king
 * is a true boolean, so a faction without it is either an explicit false or simply has no field,
 * as assigned() decides.
 */
function ProtoFaction_FactionSimpleInfo(m: any): void {
  let v;
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(10, v);
  if ((v = m.factionIconId) || assigned(v, m, 'factionIconId')) uint32(16, v);
  if ((v = m.factionIconName) || assigned(v, m, 'factionIconName')) text(26, v);
  if ((v = m.factionTotalPower) || assigned(v, m, 'factionTotalPower')) int64(32, v);
  if ((v = m.factionFlag) || assigned(v, m, 'factionFlag')) text(42, v);
  if ((v = m.king) || assigned(v, m, 'king')) bool(48, v);
  if ((v = m.factionLeaderUid) || assigned(v, m, 'factionLeaderUid')) int64(64, v);
  if ((v = m.factionLeaderName) || assigned(v, m, 'factionLeaderName')) text(74, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(80, v);
}

function ProtoFaction_FactionSkillInfo(m: any): void {
  let v;
  if ((v = m.skillId) || assigned(v, m, 'skillId')) uint32(8, v);
  if ((v = m.skillLv) || assigned(v, m, 'skillLv')) uint32(16, v);
  if ((v = m.skillState) || assigned(v, m, 'skillState')) uint32(24, v);
  if ((v = m.skillExp) || assigned(v, m, 'skillExp')) uint32(32, v);
  // The log lines are field 6 (tag 50); skillExp before them is field 4, and field 5 is not
  // written. Each line is one string and the array order is kept.
  if (v = m.logs) for (const one of v) text(50, one);
}

function ProtoFaction_GiftInfo(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.id) || assigned(v, m, 'id')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(24, v);
}

/**
 * Identical on the wire to ProtoFaction_GiftInfo: same properties, same helpers, same numbers.
 * They are still two registered messages, so a change to one does not reach the other.
 */
function ProtoFaction_GiftItem(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.id) || assigned(v, m, 'id')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(24, v);
}

/**
 * giftId is int64 here, while the id in ProtoFaction_GiftInfo is uint32. uid identifies the entry
 * itself and playerUid is a separate field, so the two are not interchangeable.
 */
function ProtoFaction_GiftNewInfo(m: any): void {
  let v;
  if ((v = m.uid) || assigned(v, m, 'uid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.giftId) || assigned(v, m, 'giftId')) int64(24, v);
  if ((v = m.giftNum) || assigned(v, m, 'giftNum')) uint32(32, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(40, v);
  if ((v = m.time) || assigned(v, m, 'time')) int64(48, v);
}

/**
 * lastLevyTime is uint32, which limits it to 4294967295. The value is not converted here, so the
 * caller has to supply it in the unit the reader expects.
 */
function ProtoFaction_HarvestInfo(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  if ((v = m.lastLevyTime) || assigned(v, m, 'lastLevyTime')) uint32(16, v);
}

function ProtoFaction_LvMission(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.reachNum) || assigned(v, m, 'reachNum')) int64(16, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(24, v);
}

/**
 * A mission open to the faction. Time values, counters and ratio are all uint32, so a fractional
 * ratio does not fit this field; ProtoFactionBoss_BossRankInfo sends its ratio as a double
 * instead.
 */
function ProtoFaction_MissionInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.type) || assigned(v, m, 'type')) uint32(16, v);
  // cityIds is a list of strings here, one tagged field per city. ProtoGroups_AutoGroupCitySet
  // also has cityIds, but there it is a packed list of uint32, so the two arrays need different
  // element types.
  if (v = m.cityIds) for (const one of v) text(26, one);
  if ((v = m.reward) || assigned(v, m, 'reward')) text(34, v);
  if ((v = m.ratio) || assigned(v, m, 'ratio')) uint32(40, v);
  if ((v = m.refreshTime) || assigned(v, m, 'refreshTime')) uint32(48, v);
  if ((v = m.prestige) || assigned(v, m, 'prestige')) uint32(56, v);
  if ((v = m.settlementTime) || assigned(v, m, 'settlementTime')) uint32(64, v);
  if ((v = m.missionName) || assigned(v, m, 'missionName')) text(74, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(80, v);
}

/**
 * Starts at field 2 (tag 16); field 1 is not written. A reader that expects a rank in the first
 * field will not find one in this message.
 */
function ProtoFaction_MissionRankInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.factionName) || assigned(v, m, 'factionName')) text(34, v);
  if ((v = m.playerScore) || assigned(v, m, 'playerScore')) uint32(40, v);
}

/**
 * heroStr and param are opaque strings at this level. finishTime is uint32, so a millisecond count
 * of present-day size would be out of range.
 */
function ProtoFaction_PersonMission(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.heroStr) || assigned(v, m, 'heroStr')) text(18, v);
  if ((v = m.finishTime) || assigned(v, m, 'finishTime')) uint32(24, v);
  if ((v = m.param) || assigned(v, m, 'param')) text(34, v);
}

function ProtoFaction_PrestigeRank(m: any): void {
  let v;
  if ((v = m.icon) || assigned(v, m, 'icon')) text(10, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.prestige) || assigned(v, m, 'prestige')) uint32(24, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(32, v);
}

/**
 * The creature is described by an instanceId, a display name, a leader number and a drop string.
 * dropItem is not split into items here; the reader gets the string as it was set.
 */
function ProtoFactionBoss_BossInstanceData(m: any): void {
  let v;
  if ((v = m.instanceId) || assigned(v, m, 'instanceId')) uint32(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.leader) || assigned(v, m, 'leader')) uint32(24, v);
  if ((v = m.dropItem) || assigned(v, m, 'dropItem')) text(34, v);
}

function ProtoFactionBoss_BossRankInfo(m: any): void {
  let v;
  if ((v = m.instId) || assigned(v, m, 'instId')) uint32(8, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  // Tag 33 is 4 * 8 + 1, a double, so the share can carry a fraction. A ratio of exactly 0 is
  // falsy and passes through assigned() first.
  if ((v = m.ratio) || assigned(v, m, 'ratio')) double(33, v);
}

/**
 * Daily and weekly damage are separate int64 fields. Neither is calculated from the other in this
 * writer, so both have to be up to date when the message is built.
 */
function ProtoFactionBoss_InjuryRankInfo(m: any): void {
  let v;
  if ((v = m.photo) || assigned(v, m, 'photo')) uint32(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(24, v);
  if ((v = m.dayInjury) || assigned(v, m, 'dayInjury')) int64(32, v);
  if ((v = m.weekInjury) || assigned(v, m, 'weekInjury')) int64(40, v);
}

/**
 * The four messages of this namespace start with crusadeCityUid and cityId as fields 1 and 2. From
 * field 3 on they differ, here with a languageId, so only those first two can be read in common.
 */
function ProtoFactionCrusadeCity_CrusadeCityBattleInfo(m: any): void {
  let v;
  if ((v = m.crusadeCityUid) || assigned(v, m, 'crusadeCityUid')) int64(8, v);
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(16, v);
  if ((v = m.languageId) || assigned(v, m, 'languageId')) uint32(24, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(32, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(42, v);
  if ((v = m.armyName) || assigned(v, m, 'armyName')) text(50, v);
  if ((v = m.armyNum) || assigned(v, m, 'armyNum')) uint32(56, v);
  if ((v = m.battleTime) || assigned(v, m, 'battleTime')) int64(64, v);
}

/**
 * Result for one player. Here playerUid is field 3, whereas the battle message above has it at
 * field 4 because languageId comes first.
 */
function ProtoFactionCrusadeCity_CrusadeCityBattleResultInfo(m: any): void {
  let v;
  if ((v = m.crusadeCityUid) || assigned(v, m, 'crusadeCityUid')) int64(8, v);
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(16, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(24, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(34, v);
  if ((v = m.killArmyNum) || assigned(v, m, 'killArmyNum')) uint32(40, v);
  if ((v = m.reviveTimes) || assigned(v, m, 'reviveTimes')) uint32(48, v);
}

/**
 * Several points in time are kept apart: start, creation, battle end and the call. All are int64
 * and none is checked against the others, so an order such as start before end is up to the
 * caller.
 */
function ProtoFactionCrusadeCity_CrusadeCityInfo(m: any): void {
  let v;
  if ((v = m.crusadeCityUid) || assigned(v, m, 'crusadeCityUid')) int64(8, v);
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(16, v);
  if ((v = m.startTime) || assigned(v, m, 'startTime')) int64(24, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) int64(32, v);
  if ((v = m.slogan) || assigned(v, m, 'slogan')) text(42, v);
  if ((v = m.responseNum) || assigned(v, m, 'responseNum')) uint32(48, v);
  if ((v = m.responseStatus) || assigned(v, m, 'responseStatus')) uint32(56, v);
  if ((v = m.crusadeResult) || assigned(v, m, 'crusadeResult')) uint32(64, v);
  if ((v = m.battleEndTime) || assigned(v, m, 'battleEndTime')) int64(72, v);
  if ((v = m.callCollTime) || assigned(v, m, 'callCollTime')) int64(80, v);
  if ((v = m.factionJobId) || assigned(v, m, 'factionJobId')) uint32(88, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(98, v);
}

function ProtoFactionCrusadeCity_ResponseCrusadeInfo(m: any): void {
  let v;
  if ((v = m.crusadeCityUid) || assigned(v, m, 'crusadeCityUid')) int64(8, v);
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(16, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(24, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(34, v);
  if ((v = m.responseTime) || assigned(v, m, 'responseTime')) int64(40, v);
}

/**
 * Same as ProtoCrossFactionKing_FactionGroupInfo up to field 9, without the areaId. An areaId set
 * on an object passed to this writer is silently ignored, because only the properties named here
 * are read.
 */
function ProtoFactionKing_FactionGroupInfo(m: any): void {
  let v;
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(8, v);
  if ((v = m.baseRank) || assigned(v, m, 'baseRank')) uint32(16, v);
  if ((v = m.basePower) || assigned(v, m, 'basePower')) int64(24, v);
  if ((v = m.groupId) || assigned(v, m, 'groupId')) uint32(32, v);
  if ((v = m.stage) || assigned(v, m, 'stage')) uint32(40, v);
  if ((v = m.score) || assigned(v, m, 'score')) uint32(48, v);
  if ((v = m.lastRank) || assigned(v, m, 'lastRank')) uint32(56, v);
  if ((v = m.baseCity) || assigned(v, m, 'baseCity')) uint32(64, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(72, v);
}

/**
 * Calls the group writer of its own namespace. The cross-server list has an equal structure but a
 * longer element, so pointing one at the other's writer would add or lose a field.
 */
function ProtoFactionKing_FactionKingWarList(m: any): void {
  let v;
  if (v = m.groupInfo) for (const one of v) { const start = begin(10); ProtoFactionKing_FactionGroupInfo(one); finish(start); }
}

function ProtoFactionKing_FogInfo(m: any): void {
  let v;
  if ((v = m.y) || assigned(v, m, 'y')) uint32(8, v);
  if ((v = m.x)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
}

function ProtoFactionKing_MarchInfo(m: any): void {
  let v;
  if ((v = m.name) || assigned(v, m, 'name')) text(10, v);
  if ((v = m.heroUidStr) || assigned(v, m, 'heroUidStr')) text(18, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) uint32(24, v);
  if ((v = m.marchRouteViewStr) || assigned(v, m, 'marchRouteViewStr')) text(34, v);
}

/**
 * Field for field the same as ProtoCrossFactionKing_PlayerScoreInfo. Since the two functions are
 * independent, a field added to only one of them would make the otherwise equal score messages
 * differ.
 */
function ProtoFactionKing_PlayerScoreInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.groupId) || assigned(v, m, 'groupId')) uint32(24, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(32, v);
  if ((v = m.ownScore) || assigned(v, m, 'ownScore')) uint32(40, v);
  if ((v = m.holyGrailScore) || assigned(v, m, 'holyGrailScore')) uint32(48, v);
  if ((v = m.battleScore) || assigned(v, m, 'battleScore')) uint32(56, v);
  if ((v = m.collectScore) || assigned(v, m, 'collectScore')) uint32(64, v);
  if ((v = m.hunterScore) || assigned(v, m, 'hunterScore')) uint32(72, v);
  if ((v = m.boxNum) || assigned(v, m, 'boxNum')) uint32(80, v);
  if ((v = m.awardId) || assigned(v, m, 'awardId')) uint32(88, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(96, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(104, v);
  if ((v = m.scoreTime) || assigned(v, m, 'scoreTime')) int64(112, v);
}

function ProtoFactionKing_PointOfDepartureInfo(m: any): void {
  let v;
  if ((v = m.areaId) || assigned(v, m, 'areaId')) uint32(8, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(16, v);
  if ((v = m.fogStatus) || assigned(v, m, 'fogStatus')) uint32(24, v);
}

/**
 * Gives the list of scores a message of its own, so that ProtoFactionKing_ScoreRound can use it as
 * a map value. A group without scores is empty but its key still appears in the round.
 */
function ProtoFactionKing_ScoreGroup(m: any): void {
  let v;
  if (v = m.scoreData) for (const one of v) { const start = begin(10); ProtoFactionKing_PlayerScoreInfo(one); finish(start); }
}

function ProtoFactionKing_ScoreRound(m: any): void {
  let v;
  // The outer start belongs to the entry with the group's key, the inner one to the group itself.
  // Because uint32(8, key) runs before the inner begin(), the key lands in the entry and not in
  // the group.
  if (v = m.groupData) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); { const start = begin(18); ProtoFactionKing_ScoreGroup(v[key]); finish(start); } finish(start); }
}

/**
 * Both the position and the area are strings. The opening and limit times are int64, and
 * treasureType and treasureId are separate numbers, neither of which is derived from the other.
 */
function ProtoFactionKingTreasure_BaseTreasureInfo(m: any): void {
  let v;
  if ((v = m.treasureType) || assigned(v, m, 'treasureType')) uint32(8, v);
  if ((v = m.treasureId) || assigned(v, m, 'treasureId')) uint32(16, v);
  if ((v = m.treasureAreaPointStr) || assigned(v, m, 'treasureAreaPointStr')) text(26, v);
  if ((v = m.treasureAreaStr) || assigned(v, m, 'treasureAreaStr')) text(34, v);
  if ((v = m.treasureOpenTime) || assigned(v, m, 'treasureOpenTime')) int64(40, v);
  if ((v = m.treasureLimitTime) || assigned(v, m, 'treasureLimitTime')) int64(48, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(56, v);
}

function ProtoFactionKingTreasure_FactionKingTreasureEventLog(m: any): void {
  let v;
  if ((v = m.languageId) || assigned(v, m, 'languageId')) uint32(8, v);
  if ((v = m.content) || assigned(v, m, 'content')) text(18, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) int64(24, v);
}

/**
 * A season summary with its event lines nested under field 5. The events come last and are written
 * in array order; each carries its own createTime, so a reader can sort them again.
 */
function ProtoFactionKingTreasure_FactionKingTreasureSeasonLog(m: any): void {
  let v;
  if ((v = m.kingPlayerName) || assigned(v, m, 'kingPlayerName')) text(10, v);
  if ((v = m.season) || assigned(v, m, 'season')) uint32(16, v);
  if ((v = m.treasureId) || assigned(v, m, 'treasureId')) uint32(24, v);
  if ((v = m.treasureOpenTime) || assigned(v, m, 'treasureOpenTime')) int64(32, v);
  if (v = m.treasureEventLog) for (const one of v) { const start = begin(42); ProtoFactionKingTreasure_FactionKingTreasureEventLog(one); finish(start); }
}

function ProtoFourWar_KFloats(m: any): void {
  let v;
  if ((v = m.tk) || assigned(v, m, 'tk')) text(10, v);
  if ((v = m.k) || assigned(v, m, 'k')) text(18, v);
  // A fixed 64-bit value: tag 25 is field 3 with wire type 1. The property read here and the local
  // variable it is stored in happen to share a name, but they are separate, and the local one is
  // overwritten on every line.
  if ((v = m.v) || assigned(v, m, 'v')) double(25, v);
}

/**
 * Wraps a string-to-uint32 map in a message, which lets ProtoFourWar_WgbyUpDt nest it inside
 * another map. Protobuf does not allow a map directly as a map value.
 */
function ProtoFourWar_WgbyHis(m: any): void {
  let v;
  if (v = m.his) for (const key of Object.keys(v)) { const start = begin(10); text(10, key); uint32(16, v[key]); finish(start); }
}

function ProtoFourWar_WgbyUpDt(m: any): void {
  let v;
  if ((v = m.k) || assigned(v, m, 'k')) text(10, v);
  if (v = m.records) for (const one of v) { const start = begin(18); ProtoFourWar_KFloats(one); finish(start); }
  // Two maps nested through a message. For { a: { his: { b: 1 } } } the innermost entry is 0a 01
  // 62 10 01, five bytes; with its tag and length it makes seven. The value field is then nine
  // bytes, the key three, so the entry has length 12 and the whole field takes 14 bytes.
  if (v = m.history) for (const key of Object.keys(v)) { const start = begin(26); text(10, key); { const start = begin(18); ProtoFourWar_WgbyHis(v[key]); finish(start); } finish(start); }
}

function ProtoGodHero_GodHeroInfo(m: any): void {
  let v;
  if ((v = m.elementId) || assigned(v, m, 'elementId')) uint32(8, v);
  if ((v = m.godHeroName) || assigned(v, m, 'godHeroName')) text(18, v);
  if ((v = m.godHeroCoordinateStr) || assigned(v, m, 'godHeroCoordinateStr')) text(26, v);
  if ((v = m.godHeroTime) || assigned(v, m, 'godHeroTime')) int64(32, v);
  if ((v = m.godHeroState) || assigned(v, m, 'godHeroState')) uint32(40, v);
  // The players are packed as 64-bit varints. An empty list and a missing one look the same on the
  // wire, since neither passes the length test.
  if ((v = m.receivePlayerUids)?.length) { const start = begin(50); for (const one of v) int64(0, one); finish(start); }
}

/**
 * score is int64 and factionId and serverId are uint32. There is no rank field, so a place in the
 * ranking cannot be read from this message and has to come from elsewhere.
 */
function ProtoGodHero_GodHeroRank(m: any): void {
  let v;
  if ((v = m.godHeroId) || assigned(v, m, 'godHeroId')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(26, v);
  if ((v = m.score) || assigned(v, m, 'score')) int64(32, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(40, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(48, v);
  if ((v = m.ts) || assigned(v, m, 'ts')) int64(56, v);
}

/**
 * citySet is an int32 inside this message, but ProtoGroups_AutoGroupSet uses the same property
 * name for a whole object of this type. The nesting level decides which is meant. curPl is 64-bit
 * although the neighbouring counters are 32-bit.
 */
function ProtoGroups_AutoGroupCitySet(m: any): void {
  let v;
  if ((v = m.citySet) || assigned(v, m, 'citySet')) int32(8, v);
  if ((v = m.joinSet) || assigned(v, m, 'joinSet')) uint32(16, v);
  // Two packed uint32 lists occur in this message, factionSet as field 3 and cityIds as field 7.
  // Each is complete in its own field, and either may be absent without affecting the other.
  if ((v = m.factionSet)?.length) { const start = begin(26); for (const one of v) uint32(0, one); finish(start); }
  if ((v = m.fireSet) || assigned(v, m, 'fireSet')) uint32(32, v);
  if ((v = m.havePlayerSet) || assigned(v, m, 'havePlayerSet')) uint32(40, v);
  if ((v = m.playerMinSet) || assigned(v, m, 'playerMinSet')) uint32(48, v);
  if ((v = m.cityIds)?.length) { const start = begin(58); for (const one of v) uint32(0, one); finish(start); }
  if ((v = m.countrySet) || assigned(v, m, 'countrySet')) uint32(64, v);
  if ((v = m.endTime) || assigned(v, m, 'endTime')) int64(72, v);
  if ((v = m.curCityId) || assigned(v, m, 'curCityId')) uint32(80, v);
  if ((v = m.curPl) || assigned(v, m, 'curPl')) int64(88, v);
  if ((v = m.count) || assigned(v, m, 'count')) uint32(96, v);
}

/**
 * Extends the pair found in ProtoActivity_ActArenaLogC, landId and params under the same tags, by
 * a time and a reward string. changeTime is uint32.
 */
function ProtoGroups_AutoGroupLog(m: any): void {
  let v;
  if ((v = m.landId) || assigned(v, m, 'landId')) uint32(8, v);
  if ((v = m.params) || assigned(v, m, 'params')) text(18, v);
  if ((v = m.changeTime) || assigned(v, m, 'changeTime')) uint32(24, v);
  if ((v = m.rewardStr) || assigned(v, m, 'rewardStr')) text(34, v);
}

function ProtoGroups_AutoGroupQHSet(m: any): void {
  let v;
  if ((v = m.resourceStr) || assigned(v, m, 'resourceStr')) text(10, v);
  if ((v = m.resourceLvStr) || assigned(v, m, 'resourceLvStr')) text(18, v);
  if ((v = m.monsterLvStr) || assigned(v, m, 'monsterLvStr')) text(26, v);
  if ((v = m.failContinue) || assigned(v, m, 'failContinue')) uint32(32, v);
}

/**
 * Holds the two kinds of settings as optional nested messages, the city one in field 4 and the
 * other in field 5. Both can be present at once, and nothing here ties them to autoState.
 */
function ProtoGroups_AutoGroupSet(m: any): void {
  let v;
  if ((v = m.num) || assigned(v, m, 'num')) uint32(8, v);
  if ((v = m.maxnum) || assigned(v, m, 'maxnum')) uint32(16, v);
  if ((v = m.autoState) || assigned(v, m, 'autoState')) uint32(24, v);
  if ((v = m.citySet) || assigned(v, m, 'citySet')) { const start = begin(34); ProtoGroups_AutoGroupCitySet(v); finish(start); }
  if ((v = m.qhSet) || assigned(v, m, 'qhSet')) { const start = begin(42); ProtoGroups_AutoGroupQHSet(v); finish(start); }
}

/**
 * Gives the same bytes as ProtoQinHuangTreasure_HeroSimpleInfo, but from other property names:
 * heroId, heroUid and armyId here, id, uid and armyid there. Passing an object of one kind to the
 * other writer would lose those values without an error.
 */
function ProtoGroups_GroupsHeroInfo(m: any): void {
  let v;
  if ((v = m.heroId) || assigned(v, m, 'heroId')) uint32(8, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(16, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(24, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(32, v);
  if ((v = m.quality) || assigned(v, m, 'quality')) uint32(40, v);
  if ((v = m.heroUid) || assigned(v, m, 'heroUid')) int64(48, v);
  if ((v = m.armyUid) || assigned(v, m, 'armyUid')) int64(56, v);
  if ((v = m.armyId) || assigned(v, m, 'armyId')) uint32(64, v);
}

/**
 * Full state of one group. The uid is uint32, unlike most player ids, and the hero and hit-point
 * details are strings. hpStr and hpRateStr are independent fields, 8 and 14, and are not checked
 * against each other.
 */
function ProtoGroups_PlayerGroups(m: any): void {
  let v;
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.heroStr) || assigned(v, m, 'heroStr')) text(26, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(32, v);
  if ((v = m.secstate) || assigned(v, m, 'secstate')) uint32(40, v);
  if ((v = m.param) || assigned(v, m, 'param')) text(50, v);
  if ((v = m.battleUid) || assigned(v, m, 'battleUid')) uint32(56, v);
  if ((v = m.hpStr) || assigned(v, m, 'hpStr')) text(66, v);
  if ((v = m.createts) || assigned(v, m, 'createts')) uint32(72, v);
  if ((v = m.changeTime) || assigned(v, m, 'changeTime')) uint32(80, v);
  // Starts a chain of three levels: the group, its automatic settings, and below them the city
  // settings or the other set. Each level closes its own field before the next line of its caller
  // runs, so back is written to the group again.
  if ((v = m.groupSet) || assigned(v, m, 'groupSet')) { const start = begin(90); ProtoGroups_AutoGroupSet(v); finish(start); }
  if ((v = m.back) || assigned(v, m, 'back')) uint32(96, v);
  if ((v = m.showPhantomBodyInfo) || assigned(v, m, 'showPhantomBodyInfo')) text(106, v);
  if ((v = m.hpRateStr) || assigned(v, m, 'hpRateStr')) text(114, v);
}

function ProtoHero_HeroAttack(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(24, v);
}

/**
 * Largest part of the hero data, written in ascending order with wide gaps. Field 14 is followed
 * by field 21, and field 23 by field 31. A new line needs a number not used in this message; its
 * position among the calls is only a matter of order.
 */
function ProtoHero_HeroInfo(m: any): void {
  let v;
  if ((v = m.heroUid) || assigned(v, m, 'heroUid')) int64(8, v);
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(16, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(24, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(32, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(40, v);
  if ((v = m.exp) || assigned(v, m, 'exp')) uint32(48, v);
  // Skills 1 to 4 are separate numbered fields and not a list, so each can be present or absent on
  // its own. The inSk fields further down repeat this scheme under the numbers 34 to 37.
  if ((v = m.sk1Lv) || assigned(v, m, 'sk1Lv')) uint32(56, v);
  if ((v = m.sk2Lv) || assigned(v, m, 'sk2Lv')) uint32(64, v);
  if ((v = m.sk3Lv) || assigned(v, m, 'sk3Lv')) uint32(72, v);
  if ((v = m.sk4Lv) || assigned(v, m, 'sk4Lv')) uint32(80, v);
  if ((v = m.equ1Valid) || assigned(v, m, 'equ1Valid')) uint32(88, v);
  if ((v = m.equ2Valid) || assigned(v, m, 'equ2Valid')) uint32(96, v);
  if ((v = m.equ3Valid) || assigned(v, m, 'equ3Valid')) uint32(104, v);
  if ((v = m.equ4Valid) || assigned(v, m, 'equ4Valid')) uint32(112, v);
  if ((v = m.talentSite) || assigned(v, m, 'talentSite')) uint32(168, v);
  if ((v = m.artifactLv) || assigned(v, m, 'artifactLv')) uint32(176, v);
  if ((v = m.wakenId) || assigned(v, m, 'wakenId')) uint32(184, v);
  // Tag 250 is 31 * 8 + 2, encoded in two bytes as fa 01. Numbers below 31 that do not occur in
  // this function are never sent by it.
  if (v = m.props) for (const key of Object.keys(v)) { const start = begin(250); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.power) || assigned(v, m, 'power')) int64(256, v);
  if ((v = m.armyUid) || assigned(v, m, 'armyUid')) int64(264, v);
  if ((v = m.inSk1Lv) || assigned(v, m, 'inSk1Lv')) uint32(272, v);
  if ((v = m.inSk2Lv) || assigned(v, m, 'inSk2Lv')) uint32(280, v);
  if ((v = m.inSk3Lv) || assigned(v, m, 'inSk3Lv')) uint32(288, v);
  if ((v = m.inSk4Lv) || assigned(v, m, 'inSk4Lv')) uint32(296, v);
  if ((v = m.armyDefId) || assigned(v, m, 'armyDefId')) uint32(304, v);
  if ((v = m.heroStatus) || assigned(v, m, 'heroStatus')) text(314, v);
  if ((v = m.propvalue)?.length) { const start = begin(322); for (const one of v) int64(0, one); finish(start); }
  // Both packed lists of this message are int64. The soldier message sends its propsvalue as
  // uint32, so an array with large values that fits here may be out of range there.
  if ((v = m.propsvalue)?.length) { const start = begin(330); for (const one of v) int64(0, one); finish(start); }
  if ((v = m.jobStr) || assigned(v, m, 'jobStr')) text(338, v);
  // An attack entry is a message with type, level and number, one per element. The list is placed
  // between scalars, which is harmless because each entry carries its own length.
  if (v = m.heroAttack) for (const one of v) { const start = begin(346); ProtoHero_HeroAttack(one); finish(start); }
  if ((v = m.quality) || assigned(v, m, 'quality')) uint32(352, v);
  if ((v = m.resonanceSks) || assigned(v, m, 'resonanceSks')) text(362, v);
  if ((v = m.phantomBodyInfo) || assigned(v, m, 'phantomBodyInfo')) text(370, v);
}

/**
 * Sends the changing values of a hero without the rest of ProtoHero_HeroInfo. heroId is int64
 * here, whereas the defId in the full message is uint32, so it should not be filled from that
 * property by name alone.
 */
function ProtoHero_HeroPropInfo(m: any): void {
  let v;
  if ((v = m.heroId) || assigned(v, m, 'heroId')) int64(8, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(16, v);
  if (v = m.props) for (const key of Object.keys(v)) { const start = begin(26); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.armyUid) || assigned(v, m, 'armyUid')) int64(32, v);
  // Same entry form as props but under field 5. A key present in both maps is sent twice, once in
  // each, and the reader keeps the two sets apart by the outer tag.
  if (v = m.internalPropsGroup) for (const key of Object.keys(v)) { const start = begin(42); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.propvalue)?.length) { const start = begin(50); for (const one of v) int64(0, one); finish(start); }
  if ((v = m.quality) || assigned(v, m, 'quality')) uint32(56, v);
}

function ProtoHero_HeroReduceItem(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.id) || assigned(v, m, 'id')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(24, v);
}

/**
 * owned is a uint32 next to itemNum. The first three fields have the same numbers and types as
 * ProtoHero_HeroReduceItem but are read from itemType, itemId and itemNum instead of type, id and
 * num.
 */
function ProtoHero_HeroRewardInfo(m: any): void {
  let v;
  if ((v = m.itemType) || assigned(v, m, 'itemType')) uint32(8, v);
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(16, v);
  if ((v = m.itemNum) || assigned(v, m, 'itemNum')) uint32(24, v);
  if ((v = m.owned) || assigned(v, m, 'owned')) uint32(32, v);
}

function ProtoInstance_InstInfo(m: any): void {
  let v;
  if ((v = m.cityId) || assigned(v, m, 'cityId')) uint32(8, v);
  // With [3, 1, 2] this gives 12 03 03 01 02: tag 18, a length of three bytes, then the values.
  // The list length on the wire counts bytes and not elements, so a value of 128 or more would
  // make the two differ.
  if ((v = m.commStar)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
  // The three booleans of this message are independent, and each false value is left to
  // assigned(). starRewards is a string, whereas the star lists are packed numbers.
  if ((v = m.passValid) || assigned(v, m, 'passValid')) bool(24, v);
  if ((v = m.passHeroValid) || assigned(v, m, 'passHeroValid')) bool(32, v);
  if ((v = m.ordinaryStar)?.length) { const start = begin(42); for (const one of v) uint32(0, one); finish(start); }
  if ((v = m.baifangTimes) || assigned(v, m, 'baifangTimes')) uint32(48, v);
  if ((v = m.passtime) || assigned(v, m, 'passtime')) uint32(56, v);
  if ((v = m.freeTimes) || assigned(v, m, 'freeTimes')) uint32(64, v);
  if ((v = m.starRewards) || assigned(v, m, 'starRewards')) text(74, v);
  if ((v = m.stepReward) || assigned(v, m, 'stepReward')) bool(80, v);
}

/**
 * num is int64 here, while the item messages for mail, gifts and heroes use uint32 for theirs.
 * Amounts above 4294967295 therefore fit this message only. Equipment details occupy later fields
 * and are omitted for items that do not set them.
 */
function ProtoItem_ItemInfo(m: any): void {
  let v;
  if ((v = m.itemType) || assigned(v, m, 'itemType')) uint32(8, v);
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) int64(24, v);
  if ((v = m.owned) || assigned(v, m, 'owned')) uint32(32, v);
  if ((v = m.shopId) || assigned(v, m, 'shopId')) uint32(40, v);
  if ((v = m.buyNum) || assigned(v, m, 'buyNum')) uint32(48, v);
  if ((v = m.equipWear) || assigned(v, m, 'equipWear')) uint32(56, v);
  if ((v = m.equipUid) || assigned(v, m, 'equipUid')) uint32(64, v);
  if ((v = m.equipIntensufy) || assigned(v, m, 'equipIntensufy')) uint32(72, v);
  if ((v = m.propStr) || assigned(v, m, 'propStr')) text(82, v);
  if ((v = m.tab) || assigned(v, m, 'tab')) uint32(88, v);
}

/**
 * mailUid is uint32 but senderUid is int64. battleReportId is a string, although the report
 * messages of ProtoCampaign use a number for reportId, so the value has to be converted before it
 * is set here.
 */
function ProtoMail_Mail(m: any): void {
  let v;
  if ((v = m.mailUid) || assigned(v, m, 'mailUid')) uint32(8, v);
  if ((v = m.readStatus) || assigned(v, m, 'readStatus')) uint32(16, v);
  if ((v = m.attachmentStatus) || assigned(v, m, 'attachmentStatus')) uint32(24, v);
  if ((v = m.receiveTime) || assigned(v, m, 'receiveTime')) int64(32, v);
  if ((v = m.mailTitle) || assigned(v, m, 'mailTitle')) text(42, v);
  if ((v = m.senderName) || assigned(v, m, 'senderName')) text(50, v);
  if ((v = m.content) || assigned(v, m, 'content')) text(58, v);
  // The property is called item but holds a list; each attachment becomes one ProtoMail_MailItem.
  // A single object in its place would throw, because an ordinary object is not iterable.
  if (v = m.item) for (const one of v) { const start = begin(66); ProtoMail_MailItem(one); finish(start); }
  if ((v = m.senderUid) || assigned(v, m, 'senderUid')) int64(72, v);
  if ((v = m.mailDefId) || assigned(v, m, 'mailDefId')) uint32(80, v);
  if ((v = m.battleReportId) || assigned(v, m, 'battleReportId')) text(90, v);
  if ((v = m.param) || assigned(v, m, 'param')) text(98, v);
  if ((v = m.senderFactionUid) || assigned(v, m, 'senderFactionUid')) uint32(104, v);
}

function ProtoMail_MailItem(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.id) || assigned(v, m, 'id')) uint32(16, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(24, v);
}

/**
 * location is sent by number, and a location of 0 is falsy, so its presence depends on assigned().
 * heroId is uint32 here and refers to no nested hero message.
 */
function ProtoManor_ManorHeroStation(m: any): void {
  let v;
  if ((v = m.manorId) || assigned(v, m, 'manorId')) uint32(8, v);
  if ((v = m.heroId) || assigned(v, m, 'heroId')) uint32(16, v);
  if ((v = m.location) || assigned(v, m, 'location')) uint32(24, v);
  if ((v = m.stationTime) || assigned(v, m, 'stationTime')) int64(32, v);
}

/**
 * One building of a manor. Times and addProsperity are int64, level and queue are uint32.
 * upgradeEndTime can be absent when nothing is being upgraded, and the writer does not check that
 * it agrees with upgradeQueue.
 */
function ProtoManor_ManorPlayerManor(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.manorId) || assigned(v, m, 'manorId')) uint32(16, v);
  if ((v = m.buildId) || assigned(v, m, 'buildId')) uint32(24, v);
  if ((v = m.level) || assigned(v, m, 'level')) uint32(32, v);
  if ((v = m.upgradeEndTime) || assigned(v, m, 'upgradeEndTime')) int64(40, v);
  if ((v = m.upgradeQueue) || assigned(v, m, 'upgradeQueue')) uint32(48, v);
  if ((v = m.foodSilverLastAcqTime) || assigned(v, m, 'foodSilverLastAcqTime')) int64(56, v);
  if ((v = m.totalProduceTime) || assigned(v, m, 'totalProduceTime')) int64(64, v);
  if ((v = m.addProsperity) || assigned(v, m, 'addProsperity')) int64(72, v);
  if ((v = m.acqResourceNum) || assigned(v, m, 'acqResourceNum')) uint32(80, v);
}

/**
 * The property techUpGradeEndTime has a capital G, unlike upgradeEndTime in the building message.
 * Property names are matched exactly, so a value stored under the other spelling would not be
 * found.
 */
function ProtoManor_ManorTechInfo(m: any): void {
  let v;
  if ((v = m.techId) || assigned(v, m, 'techId')) uint32(8, v);
  if ((v = m.techLv) || assigned(v, m, 'techLv')) uint32(16, v);
  if ((v = m.techUpGradeEndTime) || assigned(v, m, 'techUpGradeEndTime')) int64(24, v);
  if ((v = m.upgradeQueue) || assigned(v, m, 'upgradeQueue')) uint32(32, v);
  if ((v = m.addProsperity) || assigned(v, m, 'addProsperity')) int64(40, v);
}

/**
 * The faction is called facName and facId in this message, and icon is a string. The entry holds
 * copies of the names rather than references, so it stays readable without looking up the player.
 */
function ProtoMinister_MinisterHistoryInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.facName) || assigned(v, m, 'facName')) text(26, v);
  if ((v = m.facId) || assigned(v, m, 'facId')) uint32(32, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(42, v);
  if ((v = m.time) || assigned(v, m, 'time')) int64(48, v);
}

/**
 * An office with its current holder. id is the first field, and playerUid comes third; an office
 * without a holder can leave out all the player fields and still send its id.
 */
function ProtoMinister_MinisterInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.lastOperTime) || assigned(v, m, 'lastOperTime')) int64(16, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(24, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(34, v);
  if ((v = m.playerHeadInfo) || assigned(v, m, 'playerHeadInfo')) text(42, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(48, v);
  if ((v = m.playerLevel) || assigned(v, m, 'playerLevel')) uint32(56, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(64, v);
  if ((v = m.posLv) || assigned(v, m, 'posLv')) uint32(72, v);
}

/**
 * The table of missions is keyed by number, with a ProtoMission_MissionData as each value. That
 * value has an mId of its own, and this writer does not check it against the key.
 */
function ProtoMission_AllMissionData(m: any): void {
  let v;
  if (v = m.missionData) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); { const start = begin(18); ProtoMission_MissionData(v[key]); finish(start); } finish(start); }
}

/**
 * Combines a map of counters with a packed list of states. state is a list here, though the other
 * mission messages use the same name for a single uint32, so a bare number would have no length
 * and be skipped.
 */
function ProtoMission_ChallengeData(m: any): void {
  let v;
  if (v = m.value) for (const key of Object.keys(v)) { const start = begin(10); text(10, key); uint32(16, v[key]); finish(start); }
  if ((v = m.state)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
}

function ProtoMission_ChallengeFunInfo(m: any): void {
  let v;
  if ((v = m.funId) || assigned(v, m, 'funId')) uint32(8, v);
  // The outer field and the value inside the entry both use tag 18. There is no conflict: the
  // first is field 2 of this message, the second is field 2 of the map entry, and each is read
  // only within its own length.
  if (v = m.data) for (const key of Object.keys(v)) { const start = begin(18); uint32(8, key); { const start = begin(18); ProtoMission_ChallengeData(v[key]); finish(start); } finish(start); }
}

function ProtoMission_DayMissRank(m: any): void {
  let v;
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(8, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(16, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(26, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(32, v);
  if ((v = m.killNum) || assigned(v, m, 'killNum')) uint32(40, v);
}

function ProtoMission_FunctionMissionInfo(m: any): void {
  let v;
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(8, v);
  if ((v = m.funcId) || assigned(v, m, 'funcId')) uint32(16, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(24, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(32, v);
}

/**
 * Layout equal to ProtoActivity_CoupleMission: a number, a state and an int64 progress value in
 * fields 1 to 3. The first property is defId here and id there.
 */
function ProtoMission_GuideMission(m: any): void {
  let v;
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(8, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(16, v);
  if ((v = m.reachNum) || assigned(v, m, 'reachNum')) int64(24, v);
}

function ProtoMission_MissionActiveReward(m: any): void {
  let v;
  if (v = m.rewards) for (const one of v) text(10, one);
}

/**
 * Both progress values are int64, so a large target can be represented together with the current
 * state. Nothing prevents progress from exceeding totalProgress here. The linked ids follow as one
 * packed field.
 */
function ProtoMission_MissionData(m: any): void {
  let v;
  if ((v = m.mId) || assigned(v, m, 'mId')) uint32(8, v);
  if ((v = m.totalProgress) || assigned(v, m, 'totalProgress')) int64(16, v);
  if ((v = m.progress) || assigned(v, m, 'progress')) int64(24, v);
  if ((v = m.status) || assigned(v, m, 'status')) uint32(32, v);
  if ((v = m.bindIds)?.length) { const start = begin(42); for (const one of v) uint32(0, one); finish(start); }
}

/**
 * A room with free-form extra strings in field 4. The password is an ordinary optional string, so
 * a room without one leaves out field 3 if assigned() declines the empty value.
 */
function ProtoOrganize_RoomInfo(m: any): void {
  let v;
  if ((v = m.uid) || assigned(v, m, 'uid')) uint32(8, v);
  if ((v = m.instId) || assigned(v, m, 'instId')) uint32(16, v);
  if ((v = m.password) || assigned(v, m, 'password')) text(26, v);
  if (v = m.otherInfos) for (const one of v) text(34, one);
}

/**
 * type is a string in this message (tag 10), whereas most other messages have a numeric type with
 * tag 8. The three counters are independent uint32 fields.
 */
function ProtoPlayer_LevyResourcesInfo(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) text(10, v);
  if ((v = m.resourcesLevyTimes) || assigned(v, m, 'resourcesLevyTimes')) uint32(16, v);
  if ((v = m.resourcesCost) || assigned(v, m, 'resourcesCost')) uint32(24, v);
  if ((v = m.resourcesFreeTimes) || assigned(v, m, 'resourcesFreeTimes')) uint32(32, v);
}

/**
 * heroSkinId is int64 although it names a definition. bindTrenchNum and bindUidType are strings,
 * while bindUid itself is a 64-bit number, so the type of the bound object has to be read from a
 * separate field.
 */
function ProtoPlayer_PhantomBodyInfo(m: any): void {
  let v;
  if ((v = m.phantomBodyUid) || assigned(v, m, 'phantomBodyUid')) int64(8, v);
  if ((v = m.heroSkinId) || assigned(v, m, 'heroSkinId')) int64(16, v);
  if ((v = m.bindTrenchNum) || assigned(v, m, 'bindTrenchNum')) text(26, v);
  if ((v = m.bindUid) || assigned(v, m, 'bindUid')) int64(32, v);
  if ((v = m.bindUidType) || assigned(v, m, 'bindUidType')) text(42, v);
}

/**
 * Numeric keys with 64-bit totals. Example: { 5: 300 } gives the entry body 08 05 10 ac 02, five
 * bytes, because 300 needs two varint bytes.
 */
function ProtoPlayer_PlayerAccumulateData(m: any): void {
  let v;
  if (v = m.scdata) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); int64(16, v[key]); finish(start); }
}

/**
 * Eighteen scalars for comparing two players, numbered without a gap. From tech on (field 16, tag
 * 128) the tags take two bytes. This is a flat snapshot: no hero or item messages are nested, only
 * their counts and levels.
 */
function ProtoPlayer_PlayerCompareInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(26, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(32, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(40, v);
  if ((v = m.factionLv) || assigned(v, m, 'factionLv')) uint32(48, v);
  if ((v = m.heroMaxNum) || assigned(v, m, 'heroMaxNum')) uint32(56, v);
  if ((v = m.armyMaxNum) || assigned(v, m, 'armyMaxNum')) uint32(64, v);
  if ((v = m.titleNum) || assigned(v, m, 'titleNum')) uint32(72, v);
  if ((v = m.prestigeLv) || assigned(v, m, 'prestigeLv')) uint32(80, v);
  if ((v = m.weaponLv) || assigned(v, m, 'weaponLv')) uint32(88, v);
  if ((v = m.horseLv) || assigned(v, m, 'horseLv')) uint32(96, v);
  if ((v = m.horseNum) || assigned(v, m, 'horseNum')) uint32(104, v);
  if ((v = m.zhanguLv) || assigned(v, m, 'zhanguLv')) uint32(112, v);
  if ((v = m.prosperityLv) || assigned(v, m, 'prosperityLv')) uint32(120, v);
  if ((v = m.tech) || assigned(v, m, 'tech')) uint32(128, v);
  if ((v = m.equip) || assigned(v, m, 'equip')) uint32(136, v);
  if ((v = m.weaponStar) || assigned(v, m, 'weaponStar')) uint32(144, v);
}

/**
 * buy is a real boolean and award is one string. An unpurchased state is false and thus falsy, so
 * whether the field appears is settled by assigned().
 */
function ProtoPlayer_PlayerCultivateInfo(m: any): void {
  let v;
  if ((v = m.buy) || assigned(v, m, 'buy')) bool(8, v);
  if ((v = m.gt) || assigned(v, m, 'gt')) int64(16, v);
  if ((v = m.award) || assigned(v, m, 'award')) text(26, v);
}

/**
 * Top of a chain of three messages: a map by number, whose values hold a list, whose elements hold
 * a map from string to int64. The layers exist because a protobuf map value can be neither a list
 * nor another map.
 */
function ProtoPlayer_PlayerFuncMiss(m: any): void {
  let v;
  if (v = m.miss) for (const key of Object.keys(v)) { const start = begin(10); uint32(8, key); { const start = begin(18); ProtoPlayer_PlayerFuncMissProc(v[key]); finish(start); } finish(start); }
}

function ProtoPlayer_PlayerFuncMissProc(m: any): void {
  let v;
  if (v = m.proc) for (const one of v) { const start = begin(10); ProtoPlayer_PlayerFuncMissUnit(one); finish(start); }
}

/**
 * Innermost layer, where the actual numbers are. Zero values are sent with their key, so a reader
 * can tell a counter at 0 from one that is not there.
 */
function ProtoPlayer_PlayerFuncMissUnit(m: any): void {
  let v;
  if (v = m.unit) for (const key of Object.keys(v)) { const start = begin(10); text(10, key); int64(16, v[key]); finish(start); }
}

/**
 * awards is a single string in spite of its plural name, while crits is a packed list. Each
 * element of crits is written, including zeros, so that positions are preserved.
 */
function ProtoPlayer_PlayerInteriorAward(m: any): void {
  let v;
  if ((v = m.awards) || assigned(v, m, 'awards')) text(10, v);
  if ((v = m.crits)?.length) { const start = begin(18); for (const one of v) uint32(0, one); finish(start); }
}

function ProtoPlayer_PlayerRechargeProductInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.count) || assigned(v, m, 'count')) uint32(16, v);
  if ((v = m.expire) || assigned(v, m, 'expire')) int64(24, v);
}

function ProtoPlayer_PlayerTitle(m: any): void {
  let v;
  if ((v = m.titleId) || assigned(v, m, 'titleId')) uint32(8, v);
  if ((v = m.state) || assigned(v, m, 'state')) uint32(16, v);
  if ((v = m.endTime) || assigned(v, m, 'endTime')) int64(24, v);
}

function ProtoPlayer_PlayerVipGiftStatus(m: any): void {
  let v;
  if ((v = m.vipLv) || assigned(v, m, 'vipLv')) uint32(8, v);
  if ((v = m.vipFreeGift) || assigned(v, m, 'vipFreeGift')) uint32(16, v);
  if ((v = m.vipBuyGift) || assigned(v, m, 'vipBuyGift')) uint32(24, v);
}

/**
 * Adds no bytes, as the message has no fields here. Because m is not read, even null is accepted,
 * unlike in the writers that access a property. The entry in the table at the end keeps the name
 * resolvable.
 */
function ProtoPlayer_ResidualTimes(m: any): void {
  let v;
}

/**
 * A summoned monster and its target position. The position uses the coordinate writer of the
 * ProtoQinHuangTreasure namespace, so changing that layout changes this message as well.
 */
function ProtoPlayerMonsterHunter_MonsterHunter(m: any): void {
  let v;
  if ((v = m.HIMapElementId) || assigned(v, m, 'HIMapElementId')) uint32(8, v);
  if ((v = m.destinationCoordinateInfo) || assigned(v, m, 'destinationCoordinateInfo')) { const start = begin(18); ProtoQinHuangTreasure_CoordinateInfo(v); finish(start); }
  if ((v = m.status) || assigned(v, m, 'status')) uint32(24, v);
  // A time sent as a double (tag 33 = field 4, wire type 1), unlike the int64 and uint32 times of
  // most messages. Whole numbers are exact in a double up to 9007199254740992.
  if ((v = m.summonMonsterTime) || assigned(v, m, 'summonMonsterTime')) double(33, v);
  if ((v = m.wildMonsterHP) || assigned(v, m, 'wildMonsterHP')) text(42, v);
  if ((v = m.index) || assigned(v, m, 'index')) uint32(48, v);
  if ((v = m.monsterPotential) || assigned(v, m, 'monsterPotential')) uint32(56, v);
  // This counter is int32 although the level and index values around it are uint32. For the usual
  // small positive numbers the bytes are the same under both.
  if ((v = m.factionHelpNum) || assigned(v, m, 'factionHelpNum')) int32(64, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(74, v);
  if ((v = m.leader) || assigned(v, m, 'leader')) uint32(80, v);
  if ((v = m.npcLv) || assigned(v, m, 'npcLv')) uint32(88, v);
  if ((v = m.dropItem) || assigned(v, m, 'dropItem')) text(98, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(104, v);
  if ((v = m.wildMonsterHPRate) || assigned(v, m, 'wildMonsterHPRate')) text(114, v);
}

/**
 * The wire layout equals that of ProtoPropertyS_PropertySCreateBuild, a number and a
 * string-to-int64 map. What differs is the source of field 1: manorId here, buildId there.
 */
function ProtoPropertyS_PropertySBuild(m: any): void {
  let v;
  if ((v = m.manorId) || assigned(v, m, 'manorId')) uint32(8, v);
  if (v = m.buildAttr) for (const key of Object.keys(v)) { const start = begin(18); text(10, key); int64(16, v[key]); finish(start); }
}

function ProtoPropertyS_PropertySCreateBuild(m: any): void {
  let v;
  if ((v = m.buildId) || assigned(v, m, 'buildId')) uint32(8, v);
  if (v = m.buildAttr) for (const key of Object.keys(v)) { const start = begin(18); text(10, key); int64(16, v[key]); finish(start); }
}

function ProtoPropertyS_PropertySFaction(m: any): void {
  let v;
  if ((v = m.factionSkillId) || assigned(v, m, 'factionSkillId')) uint32(8, v);
  // Faction attributes are uint32 values, unlike the int64 values of the building and technology
  // messages in this namespace. Negative or very large bonuses are therefore not representable
  // here.
  if (v = m.factionAttr) for (const key of Object.keys(v)) { const start = begin(18); text(10, key); uint32(16, v[key]); finish(start); }
}

/**
 * The map is field 2 and stands between scalars; techTreeId and techLv follow as fields 3 and 4.
 * For an empty map the loop does nothing and the next bytes are simply those of field 3.
 */
function ProtoPropertyS_PropertySTech(m: any): void {
  let v;
  if ((v = m.techId) || assigned(v, m, 'techId')) uint32(8, v);
  if (v = m.techAttr) for (const key of Object.keys(v)) { const start = begin(18); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.techTreeId) || assigned(v, m, 'techTreeId')) uint32(24, v);
  if ((v = m.techLv) || assigned(v, m, 'techLv')) uint32(32, v);
}

/**
 * Shares the numbers of resourceId, the position, name and leader with
 * ProtoQinHuangTreasure_DestinationInfo (fields 1, 2, 12 and 14). Field 3 does not match: a 64-bit
 * time here, a string there. After field 3 the numbers jump to 12.
 */
function ProtoQinHuangTreasure_CollectionInfo(m: any): void {
  let v;
  if ((v = m.resourceId) || assigned(v, m, 'resourceId')) uint32(8, v);
  if ((v = m.destinationCoordinateInfo) || assigned(v, m, 'destinationCoordinateInfo')) { const start = begin(18); ProtoQinHuangTreasure_CoordinateInfo(v); finish(start); }
  if ((v = m.collectionTime) || assigned(v, m, 'collectionTime')) int64(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(98, v);
  if ((v = m.leader) || assigned(v, m, 'leader')) uint32(112, v);
}

/**
 * Coordinates are int32, so negative positions are possible at ten bytes each. X = 0 and Y = 0 are
 * falsy; if they are left out, a reader still gets 0 as the default of a plain integer. The
 * property names are capital letters and are matched exactly.
 */
function ProtoQinHuangTreasure_CoordinateInfo(m: any): void {
  let v;
  if ((v = m.X) || assigned(v, m, 'X')) int32(8, v);
  if ((v = m.Y) || assigned(v, m, 'Y')) int32(16, v);
}

/**
 * One map element with everything that can occur on it: resource, monster, building or hero point.
 * The caller sets only what applies, and no field here selects or checks a variant. Numbers jump
 * from 7 to 10.
 */
function ProtoQinHuangTreasure_DestinationInfo(m: any): void {
  let v;
  if ((v = m.resourceId) || assigned(v, m, 'resourceId')) uint32(8, v);
  if ((v = m.destinationCoordinateInfo) || assigned(v, m, 'destinationCoordinateInfo')) { const start = begin(18); ProtoQinHuangTreasure_CoordinateInfo(v); finish(start); }
  if ((v = m.wildMonsterHP) || assigned(v, m, 'wildMonsterHP')) text(26, v);
  if ((v = m.destinationStatus) || assigned(v, m, 'destinationStatus')) uint32(32, v);
  if ((v = m.elementType) || assigned(v, m, 'elementType')) int32(40, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(48, v);
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(56, v);
  // Several players belong to one target here, sent as a packed int64 list, in addition to the
  // single playerUid of field 7. The writer does not keep the two in step.
  if ((v = m.difPlayerUids)?.length) { const start = begin(82); for (const one of v) int64(0, one); finish(start); }
  // The refresh time is a double (tag 89 = 11 * 8 + 1), while battleTime in the same message is
  // int64. The two helpers produce different wire types, so they cannot be exchanged without
  // changing the tag.
  if ((v = m.wildMonsterRefreshTime) || assigned(v, m, 'wildMonsterRefreshTime')) double(89, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(98, v);
  if ((v = m.npcLv) || assigned(v, m, 'npcLv')) uint32(104, v);
  if ((v = m.leader) || assigned(v, m, 'leader')) uint32(112, v);
  if ((v = m.battleTime) || assigned(v, m, 'battleTime')) int64(120, v);
  if ((v = m.power) || assigned(v, m, 'power')) int64(128, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(136, v);
  if ((v = m.dropItem) || assigned(v, m, 'dropItem')) text(146, v);
  if ((v = m.remainderResource) || assigned(v, m, 'remainderResource')) uint32(152, v);
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(160, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(168, v);
  if ((v = m.godHeroId) || assigned(v, m, 'godHeroId')) uint32(176, v);
  if ((v = m.receivePlayerUids)?.length) { const start = begin(186); for (const one of v) int64(0, one); finish(start); }
  if ((v = m.buildOwnServerId) || assigned(v, m, 'buildOwnServerId')) uint32(192, v);
  if ((v = m.buildBattleTime) || assigned(v, m, 'buildBattleTime')) int64(200, v);
  if ((v = m.wildMonsterIndex) || assigned(v, m, 'wildMonsterIndex')) uint32(208, v);
  if ((v = m.insId) || assigned(v, m, 'insId')) uint32(216, v);
  if ((v = m.wildMonsterHPRate) || assigned(v, m, 'wildMonsterHPRate')) text(226, v);
}

/**
 * Records an event between two parties. The second faction is field 12, far from factionId1 in
 * field 2, although the player ids and names stand side by side. The winner and the attacker are
 * given by uid rather than by position.
 */
function ProtoQinHuangTreasure_EventLog(m: any): void {
  let v;
  if ((v = m.eventType) || assigned(v, m, 'eventType')) uint32(8, v);
  if ((v = m.factionId1) || assigned(v, m, 'factionId1')) int32(16, v);
  if ((v = m.playerUid1) || assigned(v, m, 'playerUid1')) int64(24, v);
  if ((v = m.playerUid2) || assigned(v, m, 'playerUid2')) int64(32, v);
  if ((v = m.playerName1) || assigned(v, m, 'playerName1')) text(42, v);
  if ((v = m.playerName2) || assigned(v, m, 'playerName2')) text(50, v);
  if ((v = m.winPlayerUid) || assigned(v, m, 'winPlayerUid')) int64(56, v);
  if ((v = m.attackPlayerUid) || assigned(v, m, 'attackPlayerUid')) int64(64, v);
  if ((v = m.elementId) || assigned(v, m, 'elementId')) uint32(72, v);
  if ((v = m.coordinate) || assigned(v, m, 'coordinate')) text(82, v);
  if ((v = m.createTime) || assigned(v, m, 'createTime')) int64(88, v);
  if ((v = m.factionId2) || assigned(v, m, 'factionId2')) int32(96, v);
}

function ProtoQinHuangTreasure_HeroSimpleInfo(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(16, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(24, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(32, v);
  if ((v = m.quality) || assigned(v, m, 'quality')) uint32(40, v);
  if ((v = m.uid) || assigned(v, m, 'uid')) int64(48, v);
  if ((v = m.armyUid) || assigned(v, m, 'armyUid')) int64(56, v);
  if ((v = m.armyid) || assigned(v, m, 'armyid')) uint32(64, v);
}

/**
 * Produces the same bytes as ProtoQinHuangTreasure_CoordinateInfo for the same X and Y. Route
 * points, the start and the battle position use this writer, while the target inside the
 * destination uses the other one.
 */
function ProtoQinHuangTreasure_MarchRouteCoordinateInfo(m: any): void {
  let v;
  if ((v = m.X) || assigned(v, m, 'X')) int32(8, v);
  if ((v = m.Y) || assigned(v, m, 'Y')) int32(16, v);
}

/**
 * Everything about one march: owner, heroes, route, load, fight and display data. Numbers run from
 * 1 to 49 with only 29 not written. Most parts are optional, so a short update can send a few
 * fields, and fields left unset add no bytes.
 */
function ProtoQinHuangTreasure_MarchRouteInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerName) || assigned(v, m, 'playerName')) text(18, v);
  if ((v = m.playerDefId) || assigned(v, m, 'playerDefId')) int32(24, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) int32(32, v);
  // The heroes are a map from number to message, so a slot can be empty without shifting the
  // others. The key is written before the value's begin(), which places it in the entry and
  // outside the hero.
  if (v = m.heroSimpleInfoMap) for (const key of Object.keys(v)) { const start = begin(42); uint32(8, key); { const start = begin(18); ProtoQinHuangTreasure_HeroSimpleInfo(v[key]); finish(start); } finish(start); }
  if ((v = m.startCoordinateInfo) || assigned(v, m, 'startCoordinateInfo')) { const start = begin(50); ProtoQinHuangTreasure_MarchRouteCoordinateInfo(v); finish(start); }
  // A single target with its own nested position, so the field spans three levels.
  // ProtoQinHuangTreasure_SpecialTreasureInfo uses the name destinationInfo for a list instead.
  if ((v = m.destinationInfo) || assigned(v, m, 'destinationInfo')) { const start = begin(58); ProtoQinHuangTreasure_DestinationInfo(v); finish(start); }
  // The points are sent one by one as separate messages, and their order in the array is the order
  // of the route. Nothing is simplified or deduplicated here, so the size grows with the number of
  // points.
  if (v = m.marchRouteCoordinateInfos) for (const one of v) { const start = begin(66); ProtoQinHuangTreasure_MarchRouteCoordinateInfo(one); finish(start); }
  if ((v = m.armyCombatEffectiveness) || assigned(v, m, 'armyCombatEffectiveness')) int64(72, v);
  if ((v = m.expeditionTime) || assigned(v, m, 'expeditionTime')) int64(80, v);
  if ((v = m.marchingSpeed) || assigned(v, m, 'marchingSpeed')) uint32(88, v);
  if ((v = m.estimateTime) || assigned(v, m, 'estimateTime')) int64(96, v);
  if ((v = m.collectionSpeed) || assigned(v, m, 'collectionSpeed')) double(105, v);
  if ((v = m.collectionLoad) || assigned(v, m, 'collectionLoad')) uint32(112, v);
  // Numeric key with a double value, so the value tag is 17 (2 * 8 + 1) instead of the 16 used for
  // integers. The value always takes eight bytes: for key 3 the entry body is 08 03 11 plus eight
  // bytes, eleven in total.
  if (v = m.collectionItemWeight) for (const key of Object.keys(v)) { const start = begin(122); uint32(8, key); double(17, v[key]); finish(start); }
  if ((v = m.receivedResource) || assigned(v, m, 'receivedResource')) text(130, v);
  if ((v = m.marchDistance) || assigned(v, m, 'marchDistance')) double(137, v);
  if ((v = m.lastOperTime) || assigned(v, m, 'lastOperTime')) int64(144, v);
  if ((v = m.marchingStatus) || assigned(v, m, 'marchingStatus')) int32(152, v);
  if ((v = m.protectiveCoverTime) || assigned(v, m, 'protectiveCoverTime')) int64(160, v);
  if ((v = m.status) || assigned(v, m, 'status')) uint32(168, v);
  if ((v = m.heroUidStr) || assigned(v, m, 'heroUidStr')) text(178, v);
  if ((v = m.bloodVolumeData) || assigned(v, m, 'bloodVolumeData')) text(186, v);
  if ((v = m.attackHeroUidStr) || assigned(v, m, 'attackHeroUidStr')) text(194, v);
  if (v = m.ambushAreaPixelCoordinates) for (const one of v) { const start = begin(202); ProtoQinHuangTreasure_MarchRouteCoordinateInfo(one); finish(start); }
  if ((v = m.attackBloodVolume) || assigned(v, m, 'attackBloodVolume')) text(210, v);
  // A packed list of int32, so the single results can be negative. 0 is passed in place of a tag,
  // as for the other packed lists. The name of the property has to be set exactly as it is read
  // here.
  if ((v = m.battleResoult)?.length) { const start = begin(218); for (const one of v) int32(0, one); finish(start); }
  if ((v = m.resourceIdStr) || assigned(v, m, 'resourceIdStr')) text(226, v);
  if ((v = m.holyGrailId) || assigned(v, m, 'holyGrailId')) int32(240, v);
  if ((v = m.followPlayerUid) || assigned(v, m, 'followPlayerUid')) int64(248, v);
  if ((v = m.followHeroUidStr) || assigned(v, m, 'followHeroUidStr')) text(258, v);
  if ((v = m.factionKingAchieveItemStr) || assigned(v, m, 'factionKingAchieveItemStr')) text(266, v);
  // Position of a fight, in the same form as a route point. It is tested as an object, so a fight
  // at 0/0 is still sent as a present message even if both numbers inside are omitted.
  if ((v = m.battleCoordinateInfo) || assigned(v, m, 'battleCoordinateInfo')) { const start = begin(274); ProtoQinHuangTreasure_MarchRouteCoordinateInfo(v); finish(start); }
  if ((v = m.killMarchNum) || assigned(v, m, 'killMarchNum')) int32(280, v);
  // battleType is a packed list here, but in the campaign reports it is a single uint32. A bare
  // number has no length property and would leave the field out without any error.
  if ((v = m.battleType)?.length) { const start = begin(290); for (const one of v) int32(0, one); finish(start); }
  if ((v = m.collectionPspd) || assigned(v, m, 'collectionPspd')) uint32(296, v);
  if ((v = m.escortQuality) || assigned(v, m, 'escortQuality')) uint32(304, v);
  if ((v = m.escortRewardStr) || assigned(v, m, 'escortRewardStr')) text(314, v);
  if ((v = m.rewardRate) || assigned(v, m, 'rewardRate')) double(321, v);
  if ((v = m.kidnapEscortNum) || assigned(v, m, 'kidnapEscortNum')) uint32(328, v);
  if ((v = m.hideEndTime) || assigned(v, m, 'hideEndTime')) int64(336, v);
  if ((v = m.playerPosLv) || assigned(v, m, 'playerPosLv')) uint32(344, v);
  if ((v = m.collectOrHuntType) || assigned(v, m, 'collectOrHuntType')) int32(352, v);
  if ((v = m.marchingViewSpeed) || assigned(v, m, 'marchingViewSpeed')) uint32(360, v);
  if ((v = m.heroViewId) || assigned(v, m, 'heroViewId')) uint32(368, v);
  // serverId is int32 in this message and uint32 in most others, such as
  // ProtoQinHuangTreasure_DestinationInfo. Ordinary positive ids encode alike under both types.
  if ((v = m.serverId) || assigned(v, m, 'serverId')) int32(376, v);
  if ((v = m.marchRouteView) || assigned(v, m, 'marchRouteView')) text(386, v);
  if ((v = m.bloodVolumeRate) || assigned(v, m, 'bloodVolumeRate')) text(394, v);
}

/**
 * A bare list of numbers in a message of its own, so it can serve as a map value.
 * ProtoQinHuangTreasure_OccupySpaceInfo stores one per numeric key.
 */
function ProtoQinHuangTreasure_OccupyCoordinateInfo(m: any): void {
  let v;
  if ((v = m.x)?.length) { const start = begin(10); for (const one of v) uint32(0, one); finish(start); }
}

function ProtoQinHuangTreasure_OccupySpaceInfo(m: any): void {
  let v;
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(8, v);
  if ((v = m.forceValue) || assigned(v, m, 'forceValue')) uint32(16, v);
  // A grid held as rows: the key is one number and the value a packed list of the numbers
  // belonging to it. A key whose list is empty still sends its entry, with a value of length 0.
  if (v = m.occupySpaceInfoMap) for (const key of Object.keys(v)) { const start = begin(26); uint32(8, key); { const start = begin(18); ProtoQinHuangTreasure_OccupyCoordinateInfo(v[key]); finish(start); } finish(start); }
  // Unlike the map above, the keys are strings and each value is one int64. The text of a key is
  // passed through and not split into its parts here.
  if (v = m.occupyTemporaryCoordinateInfoMap) for (const key of Object.keys(v)) { const start = begin(34); text(10, key); int64(16, v[key]); finish(start); }
  if ((v = m.forceTime) || assigned(v, m, 'forceTime')) int64(40, v);
}

function ProtoQinHuangTreasure_PeaceStartInfo(m: any): void {
  let v;
  if ((v = m.areaId) || assigned(v, m, 'areaId')) uint32(8, v);
  if ((v = m.serverId) || assigned(v, m, 'serverId')) uint32(16, v);
}

/**
 * Equal to the messages of the same short name in ProtoFactionKing and ProtoCrossFactionKing,
 * field for field. Each namespace registers its own function, so all three have to be changed to
 * keep them alike.
 */
function ProtoQinHuangTreasure_PointOfDepartureInfo(m: any): void {
  let v;
  if ((v = m.areaId) || assigned(v, m, 'areaId')) uint32(8, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(16, v);
  if ((v = m.fogStatus) || assigned(v, m, 'fogStatus')) uint32(24, v);
}

/**
 * Groups targets under one treasure type. destinationInfo has to be an array here; each element
 * goes through the same writer that ProtoQinHuangTreasure_MarchRouteInfo uses for its single
 * target.
 */
function ProtoQinHuangTreasure_SpecialTreasureInfo(m: any): void {
  let v;
  if ((v = m.treasureType) || assigned(v, m, 'treasureType')) uint32(8, v);
  if (v = m.destinationInfo) for (const one of v) { const start = begin(18); ProtoQinHuangTreasure_DestinationInfo(one); finish(start); }
}

/**
 * killMarchNum is uint32 here but int32 in ProtoQinHuangTreasure_MarchRouteInfo. The string
 * version in field 3 is sent separately and is not produced from the number.
 */
function ProtoQinHuangTreasure_TreasureKillMarchNum(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.killMarchNum) || assigned(v, m, 'killMarchNum')) uint32(16, v);
  if ((v = m.killMarchNumStr) || assigned(v, m, 'killMarchNumStr')) text(26, v);
}

/**
 * A position update reduced to two fields, which keeps a frequent message small. pos is a string
 * here, while ProtoCampaign_CampaignHeroAndArmyInfo uses the name for a number.
 */
function ProtoQuest_QuestMove(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.pos) || assigned(v, m, 'pos')) text(18, v);
}

function ProtoQuest_QuestPlayerInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(24, v);
  if ((v = m.pos) || assigned(v, m, 'pos')) text(34, v);
}

/**
 * Agrees with ProtoQuest_QuestPlayerInfo in fields 1 to 3. Field 4 is points as a varint here (tag
 * 32) and a position string there (tag 34), so the two cannot be decoded as one another.
 */
function ProtoQuest_QuestRankInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(18, v);
  if ((v = m.defId) || assigned(v, m, 'defId')) uint32(24, v);
  if ((v = m.point) || assigned(v, m, 'point')) uint32(32, v);
  if ((v = m.factionId) || assigned(v, m, 'factionId')) uint32(40, v);
}

function ProtoServer_SystemConfiguration(m: any): void {
  let v;
  if ((v = m.defineType) || assigned(v, m, 'defineType')) uint32(8, v);
  if ((v = m.checkStatus) || assigned(v, m, 'checkStatus')) uint32(16, v);
}

/**
 * Purchase counts for today, this week and in total are separate fields, and weekTimes comes last
 * as field 5. No limit is checked and no count is reset here.
 */
function ProtoShop_PlayerShopItemInfo(m: any): void {
  let v;
  if ((v = m.shopId) || assigned(v, m, 'shopId')) uint32(8, v);
  if ((v = m.todayTimes) || assigned(v, m, 'todayTimes')) uint32(16, v);
  if ((v = m.historyTimes) || assigned(v, m, 'historyTimes')) uint32(24, v);
  if ((v = m.status) || assigned(v, m, 'status')) uint32(32, v);
  if ((v = m.weekTimes) || assigned(v, m, 'weekTimes')) uint32(40, v);
}

function ProtoShop_ShopInfo(m: any): void {
  let v;
  if ((v = m.type) || assigned(v, m, 'type')) uint32(8, v);
  if ((v = m.freeTimes) || assigned(v, m, 'freeTimes')) uint32(16, v);
  if ((v = m.costTimes) || assigned(v, m, 'costTimes')) uint32(24, v);
  // The property itself is written with a capital P, exactly as its message type is named. An
  // array stored under a lower-case name would not be seen, and the field would be left out
  // silently.
  if (v = m.PlayerShopItemInfo) for (const one of v) { const start = begin(34); ProtoShop_PlayerShopItemInfo(one); finish(start); }
  if ((v = m.cycle) || assigned(v, m, 'cycle')) int64(40, v);
  if ((v = m.tab) || assigned(v, m, 'tab')) uint32(48, v);
}

function ProtoShop_TimeShopInfo(m: any): void {
  let v;
  if ((v = m.group) || assigned(v, m, 'group')) int64(8, v);
  if ((v = m.addTime) || assigned(v, m, 'addTime')) int64(16, v);
  // 64-bit keys with uint32 counts. The key goes to int64() as a string, so ids longer than a
  // JavaScript number can hold exactly keep all their digits.
  if (v = m.shopData) for (const key of Object.keys(v)) { const start = begin(26); int64(8, key); uint32(16, v[key]); finish(start); }
}

/**
 * A piece of equipment with its properties as nested messages. equipUid is uint32 here. The writer
 * is also used for the values of equips in ProtoSmithy_QuickEquip.
 */
function ProtoSmithy_Equipment(m: any): void {
  let v;
  if ((v = m.equipUid) || assigned(v, m, 'equipUid')) uint32(8, v);
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(16, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.starLv) || assigned(v, m, 'starLv')) uint32(32, v);
  if ((v = m.part) || assigned(v, m, 'part')) uint32(40, v);
  if (v = m.prop) for (const one of v) { const start = begin(50); ProtoSmithy_Prop(one); finish(start); }
  if ((v = m.tab) || assigned(v, m, 'tab')) uint32(56, v);
}

function ProtoSmithy_Material(m: any): void {
  let v;
  if ((v = m.itemId) || assigned(v, m, 'itemId')) uint32(8, v);
  if ((v = m.num) || assigned(v, m, 'num')) uint32(16, v);
}

/**
 * prop is a string in this message, whereas ProtoSmithy_Equipment uses the same name for the list
 * of these messages. isMax is a uint32 and not a boolean.
 */
function ProtoSmithy_Prop(m: any): void {
  let v;
  if ((v = m.prop) || assigned(v, m, 'prop')) text(10, v);
  if ((v = m.isMax) || assigned(v, m, 'isMax')) uint32(16, v);
}

function ProtoSmithy_QuickEquip(m: any): void {
  let v;
  if ((v = m.suitId) || assigned(v, m, 'suitId')) uint32(8, v);
  if ((v = m.resonaceLevel) || assigned(v, m, 'resonaceLevel')) uint32(16, v);
  if (v = m.partInfo) for (const key of Object.keys(v)) { const start = begin(26); uint32(8, key); uint32(16, v[key]); finish(start); }
  // Only this one of the three maps has messages as values, which is why it needs the inner
  // begin/finish pair. partInfo and stoneIds write their values directly with tag 16.
  if (v = m.equips) for (const key of Object.keys(v)) { const start = begin(34); uint32(8, key); { const start = begin(18); ProtoSmithy_Equipment(v[key]); finish(start); } finish(start); }
  if (v = m.stoneIds) for (const key of Object.keys(v)) { const start = begin(42); uint32(8, key); uint32(16, v[key]); finish(start); }
}

/**
 * The instance id comes first as int64 and the definition id only fifth as uint32.
 * ProtoCampaign_HeroInfo has the id first and the uid sixth, so the two hero messages must not be
 * mixed.
 */
function ProtoTactical_HeroInfo(m: any): void {
  let v;
  if ((v = m.uid) || assigned(v, m, 'uid')) int64(8, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(16, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(32, v);
  if ((v = m.id) || assigned(v, m, 'id')) uint32(40, v);
  if ((v = m.yuanStar) || assigned(v, m, 'yuanStar')) uint32(48, v);
}

function ProtoTactical_TacticalInfo(m: any): void {
  let v;
  if ((v = m.tid) || assigned(v, m, 'tid')) uint32(8, v);
  // Heroes are keyed by their site, so an unoccupied site has no entry. The outer tag and the
  // value tag are both 18; they belong to different messages and do not interfere.
  if (v = m.siteInfos) for (const key of Object.keys(v)) { const start = begin(18); uint32(8, key); { const start = begin(18); ProtoTactical_HeroInfo(v[key]); finish(start); } finish(start); }
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(24, v);
  if ((v = m.exp) || assigned(v, m, 'exp')) uint32(32, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(40, v);
}

/**
 * Similar to ProtoFaction_ArmyHeroInfo but without heroRank, so everything from the army on has a
 * number one lower: heroQuality is field 7 here and field 8 there.
 */
function ProtoTemple_TempleEmbattleHeroInfo(m: any): void {
  let v;
  if ((v = m.heroId) || assigned(v, m, 'heroId')) uint32(8, v);
  if ((v = m.heroLv) || assigned(v, m, 'heroLv')) uint32(16, v);
  if ((v = m.heroStar) || assigned(v, m, 'heroStar')) uint32(24, v);
  if ((v = m.armyId) || assigned(v, m, 'armyId')) uint32(32, v);
  if ((v = m.armyLv) || assigned(v, m, 'armyLv')) uint32(40, v);
  if ((v = m.armyStar) || assigned(v, m, 'armyStar')) uint32(48, v);
  if ((v = m.heroQuality) || assigned(v, m, 'heroQuality')) uint32(56, v);
}

/**
 * A player with one score entry per temple. rank and score are therefore not fields of the player
 * but of the nested entries, and the order of infos is kept as supplied.
 */
function ProtoTemple_TemplePlayerRankInfo(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.playerLv) || assigned(v, m, 'playerLv')) uint32(16, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) text(26, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(40, v);
  if (v = m.infos) for (const one of v) { const start = begin(50); ProtoTemple_TempleScoreInfo(one); finish(start); }
}

function ProtoTemple_TempleScoreInfo(m: any): void {
  let v;
  if ((v = m.templeId) || assigned(v, m, 'templeId')) uint32(8, v);
  if ((v = m.score) || assigned(v, m, 'score')) uint32(16, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(24, v);
}

/**
 * A stone is identified by a 64-bit stoneUid, the same property name that ProtoWeapon_WeaponInfo
 * uses for its reference to a stone, there as field 2.
 */
function ProtoWeapon_StoneInfo(m: any): void {
  let v;
  if ((v = m.stoneUid) || assigned(v, m, 'stoneUid')) int64(8, v);
  if ((v = m.stoneLv) || assigned(v, m, 'stoneLv')) uint32(16, v);
  if ((v = m.stoneExp) || assigned(v, m, 'stoneExp')) uint32(24, v);
  if ((v = m.funid) || assigned(v, m, 'funid')) uint32(32, v);
}

/**
 * power is uint32 in this message, although hero and player messages use int64 for it. The
 * attribute map at field 6 also has uint32 values.
 */
function ProtoWeapon_TempleWeapon(m: any): void {
  let v;
  if ((v = m.id) || assigned(v, m, 'id')) uint32(8, v);
  if ((v = m.power) || assigned(v, m, 'power')) uint32(16, v);
  if ((v = m.skillId) || assigned(v, m, 'skillId')) uint32(24, v);
  if ((v = m.lv) || assigned(v, m, 'lv')) uint32(32, v);
  if ((v = m.rank) || assigned(v, m, 'rank')) uint32(40, v);
  if (v = m.propMap) for (const key of Object.keys(v)) { const start = begin(50); text(10, key); uint32(16, v[key]); finish(start); }
}

function ProtoWeapon_WeaponInfo(m: any): void {
  let v;
  if ((v = m.weaponId) || assigned(v, m, 'weaponId')) uint32(8, v);
  if ((v = m.stoneUid) || assigned(v, m, 'stoneUid')) int64(16, v);
}

/**
 * A short comment with what is needed to display its sender. time is field 4 and factionUid field
 * 5, so the order differs from the ranking messages below, where factionUid is field 3.
 */
function ProtoWorldBoss_BulletChat(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(16, v);
  if ((v = m.content) || assigned(v, m, 'content')) text(26, v);
  if ((v = m.time) || assigned(v, m, 'time')) int64(32, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(40, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(50, v);
}

/**
 * The first six fields match ProtoWorldBoss_RankReward. The heroes used are one string in field 7,
 * which in the reward message holds the reward string instead.
 */
function ProtoWorldBoss_DemonArmyRank(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(16, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.damage) || assigned(v, m, 'damage')) int64(40, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(50, v);
  if ((v = m.battleHero) || assigned(v, m, 'battleHero')) text(58, v);
  if ((v = m.battleTime) || assigned(v, m, 'battleTime')) int64(64, v);
}

/**
 * id and soldierId are int64 here, while ProtoCampaign_HeroInfo sends both as uint32. The field
 * order also differs, with uid first and id second.
 */
function ProtoWorldBoss_HeroInfo(m: any): void {
  let v;
  if ((v = m.uid) || assigned(v, m, 'uid')) int64(8, v);
  if ((v = m.id) || assigned(v, m, 'id')) int64(16, v);
  if ((v = m.level) || assigned(v, m, 'level')) uint32(24, v);
  if ((v = m.soldierId) || assigned(v, m, 'soldierId')) int64(32, v);
  if ((v = m.star) || assigned(v, m, 'star')) uint32(40, v);
  if ((v = m.quality) || assigned(v, m, 'quality')) uint32(48, v);
}

/**
 * reward and time take fields 5 and 6, so headFrame moves to field 7. In the neighbouring rank
 * messages headFrame is field 6 with tag 50.
 */
function ProtoWorldBoss_RandomReward(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(16, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.reward) || assigned(v, m, 'reward')) text(42, v);
  if ((v = m.time) || assigned(v, m, 'time')) int64(48, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(58, v);
}

/**
 * Combines a damage ranking with the reward for it. The reward is a finished string and is not
 * calculated from damage here.
 */
function ProtoWorldBoss_RankReward(m: any): void {
  let v;
  if ((v = m.playerUid) || assigned(v, m, 'playerUid')) int64(8, v);
  if ((v = m.icon) || assigned(v, m, 'icon')) uint32(16, v);
  if ((v = m.factionUid) || assigned(v, m, 'factionUid')) uint32(24, v);
  if ((v = m.name) || assigned(v, m, 'name')) text(34, v);
  if ((v = m.damage) || assigned(v, m, 'damage')) int64(40, v);
  if ((v = m.headFrame) || assigned(v, m, 'headFrame')) text(50, v);
  if ((v = m.actRewardStr) || assigned(v, m, 'actRewardStr')) text(58, v);
}

// Adds the functions to the shared writers table under their dotted message names. This happens as
// a side effect of loading the module, so the names can be looked up only after it has been
// imported. The functions are not exported, which makes this table their only way out.
// Object.assign() replaces an entry whose key already exists. Nested messages are called directly
// and not through the table, so replacing an entry does not change how that message is written
// inside its parents.
Object.assign(writers, {
  'ProtoActivity.ActArenaAtkGroupC': ProtoActivity_ActArenaAtkGroupC,
  'ProtoActivity.ActArenaLogC': ProtoActivity_ActArenaLogC,
  'ProtoActivity.ActArenaMyGroupC': ProtoActivity_ActArenaMyGroupC,
  'ProtoActivity.ActArenaRankC': ProtoActivity_ActArenaRankC,
  'ProtoActivity.ActArenaTargetC': ProtoActivity_ActArenaTargetC,
  'ProtoActivity.ActivityBaseInfo': ProtoActivity_ActivityBaseInfo,
  'ProtoActivity.ActivityGmReward': ProtoActivity_ActivityGmReward,
  'ProtoActivity.ActivityProcInfo': ProtoActivity_ActivityProcInfo,
  'ProtoActivity.ActivityResultInfo': ProtoActivity_ActivityResultInfo,
  'ProtoActivity.ActivitySelfInfo': ProtoActivity_ActivitySelfInfo,
  'ProtoActivity.CoupleMission': ProtoActivity_CoupleMission,
  'ProtoActivity.EpicTask': ProtoActivity_EpicTask,
  'ProtoActivity.FactionScore': ProtoActivity_FactionScore,
  'ProtoActivity.PayGiftGroup': ProtoActivity_PayGiftGroup,
  'ProtoActivity.PayGiftGroupInfo': ProtoActivity_PayGiftGroupInfo,
  'ProtoActivity.RecruitSubscribe': ProtoActivity_RecruitSubscribe,
  'ProtoActivity.ResourceRecovery': ProtoActivity_ResourceRecovery,
  'ProtoActivity.ResultRecord': ProtoActivity_ResultRecord,
  'ProtoActivity.TemplateRank': ProtoActivity_TemplateRank,
  'ProtoActivity.TemplateRanks': ProtoActivity_TemplateRanks,
  'ProtoAuction.AuctionInfo': ProtoAuction_AuctionInfo,
  'ProtoAuction.PlayerAuctionInfo': ProtoAuction_PlayerAuctionInfo,
  'ProtoBarracks.ArmyStunt': ProtoBarracks_ArmyStunt,
  'ProtoBarracks.SoldierInfo': ProtoBarracks_SoldierInfo,
  'ProtoBuff.Buff': ProtoBuff_Buff,
  'ProtoBuff.BuffList': ProtoBuff_BuffList,
  'ProtoCampaign.ArenaRankUser': ProtoCampaign_ArenaRankUser,
  'ProtoCampaign.ArenaWarReport': ProtoCampaign_ArenaWarReport,
  'ProtoCampaign.CampaignBatBase': ProtoCampaign_CampaignBatBase,
  'ProtoCampaign.CampaignBatBaseInfo': ProtoCampaign_CampaignBatBaseInfo,
  'ProtoCampaign.CampaignHeroAndArmyInfo': ProtoCampaign_CampaignHeroAndArmyInfo,
  'ProtoCampaign.ClassicInstanceChapter': ProtoCampaign_ClassicInstanceChapter,
  'ProtoCampaign.DefenseHero': ProtoCampaign_DefenseHero,
  'ProtoCampaign.EndlessPassInfo': ProtoCampaign_EndlessPassInfo,
  'ProtoCampaign.EndlessRankUser': ProtoCampaign_EndlessRankUser,
  'ProtoCampaign.ExpeditionSweepReward': ProtoCampaign_ExpeditionSweepReward,
  'ProtoCampaign.FbWest': ProtoCampaign_FbWest,
  'ProtoCampaign.FbWestRankUser': ProtoCampaign_FbWestRankUser,
  'ProtoCampaign.HeroBattleInfo': ProtoCampaign_HeroBattleInfo,
  'ProtoCampaign.HeroExpeditionIn': ProtoCampaign_HeroExpeditionIn,
  'ProtoCampaign.HeroInfo': ProtoCampaign_HeroInfo,
  'ProtoCampaign.HeroOneTrials': ProtoCampaign_HeroOneTrials,
  'ProtoCampaign.PeakWarReport': ProtoCampaign_PeakWarReport,
  'ProtoCampaign.PeakWarReportList': ProtoCampaign_PeakWarReportList,
  'ProtoCampaign.RefreshUser': ProtoCampaign_RefreshUser,
  'ProtoCampaign.TowerForeverObj': ProtoCampaign_TowerForeverObj,
  'ProtoCampaign.TowerWarReport': ProtoCampaign_TowerWarReport,
  'ProtoChat.ChatContact': ProtoChat_ChatContact,
  'ProtoChat.ChatMessage': ProtoChat_ChatMessage,
  'ProtoChat.ChatPushNotice': ProtoChat_ChatPushNotice,
  'ProtoCityPos.CityPosInfo': ProtoCityPos_CityPosInfo,
  'ProtoCityPos.CityPosUnit': ProtoCityPos_CityPosUnit,
  'ProtoCityWar.AutoChangeCity': ProtoCityWar_AutoChangeCity,
  'ProtoCityWar.AutoChangeUnit': ProtoCityWar_AutoChangeUnit,
  'ProtoCityWar.CityPlayerDispatchGroup': ProtoCityWar_CityPlayerDispatchGroup,
  'ProtoCityWar.CityTech': ProtoCityWar_CityTech,
  'ProtoCityWar.CityWarAct': ProtoCityWar_CityWarAct,
  'ProtoCityWar.CityWarAtkNpcInfo': ProtoCityWar_CityWarAtkNpcInfo,
  'ProtoClash.ClashOneReport': ProtoClash_ClashOneReport,
  'ProtoClash.ClashReport': ProtoClash_ClashReport,
  'ProtoClash.EmbattleHeroInfo': ProtoClash_EmbattleHeroInfo,
  'ProtoClash.EmbattleInfo': ProtoClash_EmbattleInfo,
  'ProtoClash.RankInfo': ProtoClash_RankInfo,
  'ProtoCrossFactionKing.CrossKwSeasonGameLog': ProtoCrossFactionKing_CrossKwSeasonGameLog,
  'ProtoCrossFactionKing.FactionGroupInfo': ProtoCrossFactionKing_FactionGroupInfo,
  'ProtoCrossFactionKing.FactionKingWarList': ProtoCrossFactionKing_FactionKingWarList,
  'ProtoCrossFactionKing.FogInfo': ProtoCrossFactionKing_FogInfo,
  'ProtoCrossFactionKing.MarchInfo': ProtoCrossFactionKing_MarchInfo,
  'ProtoCrossFactionKing.PlayerScoreInfo': ProtoCrossFactionKing_PlayerScoreInfo,
  'ProtoCrossFactionKing.PointOfDepartureInfo': ProtoCrossFactionKing_PointOfDepartureInfo,
  'ProtoCrossFactionKing.ScoreGroup': ProtoCrossFactionKing_ScoreGroup,
  'ProtoCrossFactionKing.ScoreRound': ProtoCrossFactionKing_ScoreRound,
  'ProtoCrossRank.TemplateRank': ProtoCrossRank_TemplateRank,
  'ProtoDianFeng.DianFengInfo': ProtoDianFeng_DianFengInfo,
  'ProtoDianFeng.DianFengRankData': ProtoDianFeng_DianFengRankData,
  'ProtoEscort.EscortEventLog': ProtoEscort_EscortEventLog,
  'ProtoEscort.EscortMarchInfo': ProtoEscort_EscortMarchInfo,
  'ProtoFaction.ArmyHeroInfo': ProtoFaction_ArmyHeroInfo,
  'ProtoFaction.BarracksArmyInfo': ProtoFaction_BarracksArmyInfo,
  'ProtoFaction.CityInfo': ProtoFaction_CityInfo,
  'ProtoFaction.CityReset': ProtoFaction_CityReset,
  'ProtoFaction.DailyMission': ProtoFaction_DailyMission,
  'ProtoFaction.FactionApplyMessage': ProtoFaction_FactionApplyMessage,
  'ProtoFaction.FactionCityWarRankInfo': ProtoFaction_FactionCityWarRankInfo,
  'ProtoFaction.FactionHelpInfo': ProtoFaction_FactionHelpInfo,
  'ProtoFaction.FactionListInfo': ProtoFaction_FactionListInfo,
  'ProtoFaction.FactionMemberMessage': ProtoFaction_FactionMemberMessage,
  'ProtoFaction.FactionSimpleInfo': ProtoFaction_FactionSimpleInfo,
  'ProtoFaction.FactionSkillInfo': ProtoFaction_FactionSkillInfo,
  'ProtoFaction.GiftInfo': ProtoFaction_GiftInfo,
  'ProtoFaction.GiftItem': ProtoFaction_GiftItem,
  'ProtoFaction.GiftNewInfo': ProtoFaction_GiftNewInfo,
  'ProtoFaction.HarvestInfo': ProtoFaction_HarvestInfo,
  'ProtoFaction.LvMission': ProtoFaction_LvMission,
  'ProtoFaction.MissionInfo': ProtoFaction_MissionInfo,
  'ProtoFaction.MissionRankInfo': ProtoFaction_MissionRankInfo,
  'ProtoFaction.PersonMission': ProtoFaction_PersonMission,
  'ProtoFaction.PrestigeRank': ProtoFaction_PrestigeRank,
  'ProtoFactionBoss.BossInstanceData': ProtoFactionBoss_BossInstanceData,
  'ProtoFactionBoss.BossRankInfo': ProtoFactionBoss_BossRankInfo,
  'ProtoFactionBoss.InjuryRankInfo': ProtoFactionBoss_InjuryRankInfo,
  'ProtoFactionCrusadeCity.CrusadeCityBattleInfo': ProtoFactionCrusadeCity_CrusadeCityBattleInfo,
  'ProtoFactionCrusadeCity.CrusadeCityBattleResultInfo': ProtoFactionCrusadeCity_CrusadeCityBattleResultInfo,
  'ProtoFactionCrusadeCity.CrusadeCityInfo': ProtoFactionCrusadeCity_CrusadeCityInfo,
  'ProtoFactionCrusadeCity.ResponseCrusadeInfo': ProtoFactionCrusadeCity_ResponseCrusadeInfo,
  'ProtoFactionKing.FactionGroupInfo': ProtoFactionKing_FactionGroupInfo,
  'ProtoFactionKing.FactionKingWarList': ProtoFactionKing_FactionKingWarList,
  'ProtoFactionKing.FogInfo': ProtoFactionKing_FogInfo,
  'ProtoFactionKing.MarchInfo': ProtoFactionKing_MarchInfo,
  'ProtoFactionKing.PlayerScoreInfo': ProtoFactionKing_PlayerScoreInfo,
  'ProtoFactionKing.PointOfDepartureInfo': ProtoFactionKing_PointOfDepartureInfo,
  'ProtoFactionKing.ScoreGroup': ProtoFactionKing_ScoreGroup,
  'ProtoFactionKing.ScoreRound': ProtoFactionKing_ScoreRound,
  'ProtoFactionKingTreasure.BaseTreasureInfo': ProtoFactionKingTreasure_BaseTreasureInfo,
  'ProtoFactionKingTreasure.FactionKingTreasureEventLog': ProtoFactionKingTreasure_FactionKingTreasureEventLog,
  'ProtoFactionKingTreasure.FactionKingTreasureSeasonLog': ProtoFactionKingTreasure_FactionKingTreasureSeasonLog,
  'ProtoFourWar.KFloats': ProtoFourWar_KFloats,
  'ProtoFourWar.WgbyHis': ProtoFourWar_WgbyHis,
  'ProtoFourWar.WgbyUpDt': ProtoFourWar_WgbyUpDt,
  'ProtoGodHero.GodHeroInfo': ProtoGodHero_GodHeroInfo,
  'ProtoGodHero.GodHeroRank': ProtoGodHero_GodHeroRank,
  'ProtoGroups.AutoGroupCitySet': ProtoGroups_AutoGroupCitySet,
  'ProtoGroups.AutoGroupLog': ProtoGroups_AutoGroupLog,
  'ProtoGroups.AutoGroupQHSet': ProtoGroups_AutoGroupQHSet,
  'ProtoGroups.AutoGroupSet': ProtoGroups_AutoGroupSet,
  'ProtoGroups.GroupsHeroInfo': ProtoGroups_GroupsHeroInfo,
  'ProtoGroups.PlayerGroups': ProtoGroups_PlayerGroups,
  'ProtoHero.HeroAttack': ProtoHero_HeroAttack,
  'ProtoHero.HeroInfo': ProtoHero_HeroInfo,
  'ProtoHero.HeroPropInfo': ProtoHero_HeroPropInfo,
  'ProtoHero.HeroReduceItem': ProtoHero_HeroReduceItem,
  'ProtoHero.HeroRewardInfo': ProtoHero_HeroRewardInfo,
  'ProtoInstance.InstInfo': ProtoInstance_InstInfo,
  'ProtoItem.ItemInfo': ProtoItem_ItemInfo,
  'ProtoMail.Mail': ProtoMail_Mail,
  'ProtoMail.MailItem': ProtoMail_MailItem,
  'ProtoManor.ManorHeroStation': ProtoManor_ManorHeroStation,
  'ProtoManor.ManorPlayerManor': ProtoManor_ManorPlayerManor,
  'ProtoManor.ManorTechInfo': ProtoManor_ManorTechInfo,
  'ProtoMinister.MinisterHistoryInfo': ProtoMinister_MinisterHistoryInfo,
  'ProtoMinister.MinisterInfo': ProtoMinister_MinisterInfo,
  'ProtoMission.AllMissionData': ProtoMission_AllMissionData,
  'ProtoMission.ChallengeData': ProtoMission_ChallengeData,
  'ProtoMission.ChallengeFunInfo': ProtoMission_ChallengeFunInfo,
  'ProtoMission.DayMissRank': ProtoMission_DayMissRank,
  'ProtoMission.FunctionMissionInfo': ProtoMission_FunctionMissionInfo,
  'ProtoMission.GuideMission': ProtoMission_GuideMission,
  'ProtoMission.MissionActiveReward': ProtoMission_MissionActiveReward,
  'ProtoMission.MissionData': ProtoMission_MissionData,
  'ProtoOrganize.RoomInfo': ProtoOrganize_RoomInfo,
  'ProtoPlayer.LevyResourcesInfo': ProtoPlayer_LevyResourcesInfo,
  'ProtoPlayer.PhantomBodyInfo': ProtoPlayer_PhantomBodyInfo,
  'ProtoPlayer.PlayerAccumulateData': ProtoPlayer_PlayerAccumulateData,
  'ProtoPlayer.PlayerCompareInfo': ProtoPlayer_PlayerCompareInfo,
  'ProtoPlayer.PlayerCultivateInfo': ProtoPlayer_PlayerCultivateInfo,
  'ProtoPlayer.PlayerFuncMiss': ProtoPlayer_PlayerFuncMiss,
  'ProtoPlayer.PlayerFuncMissProc': ProtoPlayer_PlayerFuncMissProc,
  'ProtoPlayer.PlayerFuncMissUnit': ProtoPlayer_PlayerFuncMissUnit,
  'ProtoPlayer.PlayerInteriorAward': ProtoPlayer_PlayerInteriorAward,
  'ProtoPlayer.PlayerRechargeProductInfo': ProtoPlayer_PlayerRechargeProductInfo,
  'ProtoPlayer.PlayerTitle': ProtoPlayer_PlayerTitle,
  'ProtoPlayer.PlayerVipGiftStatus': ProtoPlayer_PlayerVipGiftStatus,
  'ProtoPlayer.ResidualTimes': ProtoPlayer_ResidualTimes,
  'ProtoPlayerMonsterHunter.MonsterHunter': ProtoPlayerMonsterHunter_MonsterHunter,
  'ProtoPropertyS.PropertySBuild': ProtoPropertyS_PropertySBuild,
  'ProtoPropertyS.PropertySCreateBuild': ProtoPropertyS_PropertySCreateBuild,
  'ProtoPropertyS.PropertySFaction': ProtoPropertyS_PropertySFaction,
  'ProtoPropertyS.PropertySTech': ProtoPropertyS_PropertySTech,
  'ProtoQinHuangTreasure.CollectionInfo': ProtoQinHuangTreasure_CollectionInfo,
  'ProtoQinHuangTreasure.CoordinateInfo': ProtoQinHuangTreasure_CoordinateInfo,
  'ProtoQinHuangTreasure.DestinationInfo': ProtoQinHuangTreasure_DestinationInfo,
  'ProtoQinHuangTreasure.EventLog': ProtoQinHuangTreasure_EventLog,
  'ProtoQinHuangTreasure.HeroSimpleInfo': ProtoQinHuangTreasure_HeroSimpleInfo,
  'ProtoQinHuangTreasure.MarchRouteCoordinateInfo': ProtoQinHuangTreasure_MarchRouteCoordinateInfo,
  'ProtoQinHuangTreasure.MarchRouteInfo': ProtoQinHuangTreasure_MarchRouteInfo,
  'ProtoQinHuangTreasure.OccupyCoordinateInfo': ProtoQinHuangTreasure_OccupyCoordinateInfo,
  'ProtoQinHuangTreasure.OccupySpaceInfo': ProtoQinHuangTreasure_OccupySpaceInfo,
  'ProtoQinHuangTreasure.PeaceStartInfo': ProtoQinHuangTreasure_PeaceStartInfo,
  'ProtoQinHuangTreasure.PointOfDepartureInfo': ProtoQinHuangTreasure_PointOfDepartureInfo,
  'ProtoQinHuangTreasure.SpecialTreasureInfo': ProtoQinHuangTreasure_SpecialTreasureInfo,
  'ProtoQinHuangTreasure.TreasureKillMarchNum': ProtoQinHuangTreasure_TreasureKillMarchNum,
  'ProtoQuest.QuestMove': ProtoQuest_QuestMove,
  'ProtoQuest.QuestPlayerInfo': ProtoQuest_QuestPlayerInfo,
  'ProtoQuest.QuestRankInfo': ProtoQuest_QuestRankInfo,
  'ProtoServer.SystemConfiguration': ProtoServer_SystemConfiguration,
  'ProtoShop.PlayerShopItemInfo': ProtoShop_PlayerShopItemInfo,
  'ProtoShop.ShopInfo': ProtoShop_ShopInfo,
  'ProtoShop.TimeShopInfo': ProtoShop_TimeShopInfo,
  'ProtoSmithy.Equipment': ProtoSmithy_Equipment,
  'ProtoSmithy.Material': ProtoSmithy_Material,
  'ProtoSmithy.Prop': ProtoSmithy_Prop,
  'ProtoSmithy.QuickEquip': ProtoSmithy_QuickEquip,
  'ProtoTactical.HeroInfo': ProtoTactical_HeroInfo,
  'ProtoTactical.TacticalInfo': ProtoTactical_TacticalInfo,
  'ProtoTemple.TempleEmbattleHeroInfo': ProtoTemple_TempleEmbattleHeroInfo,
  'ProtoTemple.TemplePlayerRankInfo': ProtoTemple_TemplePlayerRankInfo,
  'ProtoTemple.TempleScoreInfo': ProtoTemple_TempleScoreInfo,
  'ProtoWeapon.StoneInfo': ProtoWeapon_StoneInfo,
  'ProtoWeapon.TempleWeapon': ProtoWeapon_TempleWeapon,
  'ProtoWeapon.WeaponInfo': ProtoWeapon_WeaponInfo,
  'ProtoWorldBoss.BulletChat': ProtoWorldBoss_BulletChat,
  'ProtoWorldBoss.DemonArmyRank': ProtoWorldBoss_DemonArmyRank,
  'ProtoWorldBoss.HeroInfo': ProtoWorldBoss_HeroInfo,
  'ProtoWorldBoss.RandomReward': ProtoWorldBoss_RandomReward,
  'ProtoWorldBoss.RankReward': ProtoWorldBoss_RankReward,
});
