export default function PlatformBehaviorPresets() {
  return null;
}
