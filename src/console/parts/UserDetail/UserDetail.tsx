/*
 * Shows one teacher's record and is the owner of what can change in it. Tags and notes are copied
 * into state, and the parts for them get the values with a setter. Both write through the one
 * `write` made here, so they share one saving state, one error and one message of success. A write
 * runs the part's own steps, which call the service and then update the list here. Everything else
 * is drawn straight from `detail`.
 */
import { UserRound } from 'lucide-react';
import { useState } from 'react';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { type PlatformUserDetail, USER_SEGMENTS } from '../../contract/people.ts';
import { formatMetricNumber } from '../../model/formats.ts';
import {
  contactText,
  countText,
  dataStateLabel,
  isUserSegment,
  membershipLabel,
  planLabel,
  registrationMethodLabel,
  usageEventText,
  userTime,
} from '../../model/people-texts.ts';
import { DetailMetricTiles, DetailRowList } from '../widgets/detail-contents.tsx';
import { DetailPart } from './DetailPart.tsx';
import { UserNotes } from './UserNotes.tsx';
import { UserTags } from './UserTags.tsx';
import type { Writes } from './writes.ts';

/** What the operators know of a teacher, with their tags and notes. A new one for each teacher: give it a `key`. */
export function UserDetail({ detail, canAnnotateUsers }: { detail: PlatformUserDetail; canAnnotateUsers: boolean }) {
  // `detail` gives only the first value of these lists. Reading the same teacher again under the
  // same `key` would not replace them; after mounting they change through the setters alone.
  const [tags, setTags] = useState(detail.manualTags);
  const [notes, setNotes] = useState(detail.notes);
  // The kind of the last write. It isn't reset when that ends, so by itself it doesn't tell
  // whether something is under way.
  const [latest, setLatest] = useState<Writes['writing']>(null);
  const [success, setSuccess] = useState('');
  const { isSaving, message: error, save } = useSaving();

  // Wraps a part's steps for `save`. The old success is cleared before they run, so when they
  // reject it doesn't stand beside the new error. It also empties the status line between two
  // equal messages, such as 标签已添加 twice.
  const write: Writes['write'] = (kind, steps, fallback) =>
    save(async () => {
      setLatest(kind);
      setSuccess('');
      setSuccess(await steps());
    }, fallback);

  const { activationStage: stage } = detail;
  // Keys that `USER_SEGMENTS` doesn't hold must go here: the tags below read its label and
  // description by key, and would throw on an unknown one.
  const segments = detail.ruleSegments.filter(({ key, matched }) => matched && isUserSegment(key));
  // `latest` counts only while saving: after a note is stored it is still 'note', but `writing` is
  // null and the buttons work again.
  const writes: Writes = { userId: detail.userId, canAnnotateUsers, writing: isSaving ? latest : null, write };

  // An activation stage 3 of 5 reads 3/5, and its data state gets a warning badge unless it is
  // COMPLETE. An order shows when it was paid, or when it was made if there is no such time. Its
  // amount is in fen: 1990 becomes ¥19.90, and 123456 becomes ¥1234.56, without a comma. Recent
  // events are keyed by their place in the list, orders by their trade number.
  return (
    <div className="text-body">
      <header className="mb-4 flex items-center gap-3">
        <span className="grid size-10 shrink-0 place-items-center rounded-full bg-primary-soft text-primary">
          <UserRound aria-hidden="true" />
        </span>
        <div className="min-w-0">
          <p className="wrap-anywhere font-semibold text-ink text-lead">{detail.displayName}</p>
          <p className="wrap-anywhere text-small">{contactText(detail)}</p>
          <p className="text-ink-3 text-note">
            {detail.publicCode} · {registrationMethodLabel(detail.registrationMethod)}
          </p>
        </div>
      </header>

      <DetailMetricTiles
        items={[
          { label: '激活进度', value: `${stage.order}/${stage.totalStages}` },
          { label: '近30天使用', value: countText(detail.usageEvents30d) },
          { label: '累计使用', value: countText(detail.usageEvents) },
        ]}
      />
      <div className="mt-3 text-small">
        <Facts>
          <Fact label="当前激活阶段">{stage.completed ? `已激活 · ${stage.label}` : stage.label}</Fact>
          <Fact label="阶段到达时间">{userTime(stage.reachedAt)}</Fact>
          <Fact label="激活数据状态">
            {stage.dataState === 'COMPLETE' ? (
              dataStateLabel(stage)
            ) : (
              <StatusBadge tone="warning">{dataStateLabel(stage)}</StatusBadge>
            )}
          </Fact>
          <Fact label="最近活跃">{userTime(detail.lastActiveAt)}</Fact>
          <Fact label="教学规模">
            {detail.classCount} 个班级 · {detail.studentCount} 名学生
          </Fact>
          <Fact label="名册状态">{detail.importedRoster ? '已导入名册' : '未导入名册'}</Fact>
          <Fact label="会员方案">
            {planLabel(detail.plan)} · {membershipLabel(detail.membershipStatus)}
          </Fact>
          <Fact label="会员到期">{userTime(detail.membershipExpiresAt)}</Fact>
          <Fact label="注册时间">{userTime(detail.createdAt)}</Fact>
          <Fact label="资料完成">{userTime(detail.profileCompletedAt)}</Fact>
          <Fact label="岚币余额">{formatMetricNumber(detail.pointsBalance)}</Fact>
        </Facts>
      </div>

      <DetailPart title="规则分群" note="随用户事实实时更新">
        {segments.length === 0 ? (
          <p className="text-ink-3 text-small">当前未命中预设分群。</p>
        ) : (
          <div className="flex flex-wrap gap-1.5">
            {segments.map(({ key }) => (
              <Tag key={key} data-tooltip={USER_SEGMENTS[key].description}>
                {USER_SEGMENTS[key].label}
              </Tag>
            ))}
          </div>
        )}
      </DetailPart>
      <UserTags {...writes} tags={tags} onChange={setTags} />
      <UserNotes {...writes} notes={notes} onChange={setNotes} error={error} success={success} />

      <DetailRowList
        heading="最近使用"
        emptyLabel="暂无有效使用记录。"
        rows={detail.recentEvents.map(({ eventName, route, occurredAt }, index) => ({
          key: String(index),
          primary: usageEventText(eventName),
          secondary: `${route || '未记录页面'} · ${userTime(occurredAt)}`,
          value: '',
        }))}
      />
      <DetailRowList
        heading="最近订单"
        emptyLabel="暂无订单记录。"
        rows={detail.orders.map((order) => ({
          key: order.outTradeNo,
          primary: order.packageName,
          secondary: `${order.outTradeNo} · ${order.provider} · ${userTime(order.paidAt || order.createdAt)}`,
          value: `¥${(order.amountFen / 100).toFixed(2)}`,
        }))}
      />
    </div>
  );
}
