import { channelLabels } from '../../model/channels.ts';

/** A newer service may know further channels. */
export const channelLabel = (key: string, label = key) => channelLabels[key] ?? label;

export const shareText = (part: number, whole: number) => (whole === 0 ? '—' : `${((part * 100) / whole).toFixed(1)}%`);

export interface CampaignRow {
  key: string;
  name: string;
  users: number;
}

/** A touch without a campaign is named by where it came from. */
export const campaignRows = (
  campaigns: readonly { campaign: string; channel?: string; medium?: string; users: number }[],
): CampaignRow[] =>
  campaigns.map(({ campaign, channel = '', medium = '', users }) => ({
    key: `${campaign}/${channel}/${medium}`,
    name: campaign || [channelLabel(channel), medium].filter(Boolean).join(' · '),
    users,
  }));
