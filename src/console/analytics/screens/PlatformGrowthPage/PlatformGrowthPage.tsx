export default function PlatformGrowthPage() {
  return null;
}
