export default function PlatformTrafficPage() {
  return null;
}
