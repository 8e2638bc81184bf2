/** As much as is known of where something is: 江苏省 · 苏州市. */
export const regionText = ({
  province,
  city,
  district,
}: Record<'province' | 'city' | 'district', string | null>): string =>
  [province, city, district].filter(Boolean).join(' · ');
