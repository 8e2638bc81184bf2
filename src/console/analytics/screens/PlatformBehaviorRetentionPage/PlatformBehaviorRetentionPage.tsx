export default function PlatformBehaviorRetentionPage() {
  return null;
}
